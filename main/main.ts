import { app, BrowserWindow } from 'electron'
import { join } from 'node:path'

void app.whenReady().then(() => {
  void new BrowserWindow({ width: 1440, height: 900 }).loadFile(join(__dirname, '../renderer/index.html'))
})
