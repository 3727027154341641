// @vitest-environment happy-dom
import type { IJodit } from 'jodit/types/types'
import { expect, test } from 'vitest'
import { textTools } from './textTools'

test('a tidied text has floating pictures on lines of their own', () => {
  const editor = document.createElement('div')
  editor.innerHTML = '<p>前<img style="float: left">后</p>'
  const { toolbar } = textTools({ openFiles: () => {}, plainPaste: { on: false } })
  const tool = toolbar.find(one => typeof one === 'object' && one.name === 'autotypeset') as {
    exec: (editor: IJodit) => void
  }
  tool.exec({ editor, synchronizeValues: () => {} } as unknown as IJodit)
  const picture = editor.querySelector('img')
  expect([picture?.style.float, picture?.parentElement?.textContent]).toEqual(['', ''])
})
