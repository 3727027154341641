export interface PageDialog {
  title: string
  message: string
  detail: string
  buttons: string[]
  defaultId: number
  cancelId: number
  /** If this is given, the dialog also asks for a file's path. */
  path?: string
}

export interface PageDialogAnswer {
  response: number
  path: string
}

/** Draws a dialog over the page and waits for its answer. Sent there as text, so it uses nothing from outside. */
export function showPageDialog(options: PageDialog): Promise<PageDialogAnswer> {
  const host = document.body.appendChild(document.createElement('desktop-dialog'))
  const root = host.attachShadow({ mode: 'open' })
  root.innerHTML = `
    <style>
      dialog {
        width: 440px; padding: 24px; border: 0; border-radius: 12px; color: #1d2b40; background: #fff;
        font: 14px/1.6 'Microsoft YaHei', 'Noto Sans CJK SC', sans-serif; box-shadow: 0 16px 48px rgb(0 0 0 / 28%);
      }
      dialog::backdrop { background: rgb(16 43 84 / 32%); }
      h2 { margin: 0 0 8px; font-size: 17px; }
      p { margin: 0 0 4px; }
      .detail { color: #5b6e8c; }
      input { width: 100%; box-sizing: border-box; margin-top: 8px; padding: 8px 10px; font: inherit; }
      input, button { border: 1px solid #cdd6e2; border-radius: 6px; }
      footer { display: flex; justify-content: end; gap: 8px; margin-top: 20px; }
      button { padding: 7px 18px; font: inherit; color: inherit; background: #fff; cursor: pointer; }
      button:hover { background: #f3f5f8; }
      button.default { border-color: #147ef0; color: #fff; background: #147ef0; }
      [hidden] { display: none; }
    </style>
    <dialog aria-labelledby="title">
      <form method="dialog">
        <h2 id="title"></h2><p class="message"></p><p class="detail"></p><input name="path" aria-label="path" />
        <footer></footer>
      </form>
    </dialog>`
  const find = <Found extends Element>(selector: string) => root.querySelector(selector) as Found
  const dialog = find<HTMLDialogElement>('dialog')
  const path = find<HTMLInputElement>('input')
  find('h2').textContent = options.title
  find('.message').textContent = options.message
  find('.detail').textContent = options.detail
  path.hidden = options.path === undefined
  path.value = options.path ?? ''
  options.buttons.forEach((text, index) => {
    const button = find('footer').appendChild(document.createElement('button'))
    button.textContent = text
    button.value = String(index)
    // Enter in the path presses the first button that submits the form, so only the default one does.
    button.type = index === options.defaultId ? 'submit' : 'button'
    button.addEventListener('click', () => dialog.close(button.value))
    button.classList.toggle('default', index === options.defaultId)
    button.autofocus = path.hidden && index === options.defaultId
  })
  dialog.showModal()
  return new Promise(resolve => {
    dialog.addEventListener('close', () => {
      host.remove()
      resolve({ response: Number(dialog.returnValue || options.cancelId), path: path.value })
    })
  })
}
