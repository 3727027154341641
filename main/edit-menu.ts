import { type BrowserWindow, Menu } from 'electron'

/** A menu for the text editor, whose text is in the page's only inner frame. Electron itself shows none. */
export function offerEditMenu(window: BrowserWindow): void {
  const page = window.webContents
  page.on('context-menu', (_event, { isEditable, frame, editFlags }) => {
    if (!isEditable || frame === page.mainFrame) return
    const menu = Menu.buildFromTemplate([
      { role: 'cut', label: '剪切', enabled: editFlags.canCut },
      { role: 'copy', label: '复制', enabled: editFlags.canCopy },
      { role: 'paste', label: '粘贴', enabled: editFlags.canPaste },
      { role: 'selectAll', label: '全选' },
    ])
    menu.popup({ window })
  })
}
