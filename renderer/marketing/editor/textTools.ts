import type { IControlType, IJodit, IPopup } from 'jodit/types/types'
import { ColorPickerWidget } from 'jodit/esm/modules/widget/index.js'
import { withParagraphs } from './markup'

/** A button that the text editor lacks. */
type Tool = IControlType<IJodit>

const tool = (name: string, text: string, tooltip: string, exec: (editor: IJodit) => unknown): Tool => ({
  name,
  text,
  tooltip,
  exec: editor => {
    exec(editor)
    editor.synchronizeValues()
  },
})

/** The innermost blocks that the selection touches: paragraphs, headings, list items and the like. */
function chosenBlocks(editor: IJodit): HTMLElement[] {
  const { range } = editor.s
  const blocks = [...editor.editor.querySelectorAll<HTMLElement>('p, h1, h2, h3, h4, h5, h6, li, blockquote, div, td')]
  return blocks.filter(
    block => range.intersectsNode(block) && !blocks.some(one => one !== block && block.contains(one)),
  )
}

const onBlocks = (style: Partial<CSSStyleDeclaration>) => (editor: IJodit) => {
  for (const block of chosenBlocks(editor)) {
    const isSet = Object.entries(style).every(([name, value]) => block.style[name as 'color'] === value)
    for (const [name, value] of Object.entries(style)) block.style[name as 'color'] = isSet ? '' : String(value)
  }
}

const spacing = (name: string, text: string, tooltip: string, side: 'marginTop' | 'marginBottom'): Tool => ({
  name,
  text,
  tooltip,
  list: ['0', '5px', '10px', '15px', '20px', '25px'],
  childExec: (editor, _, { control }) => {
    for (const block of chosenBlocks(editor)) block.style[side] = String(control.args?.[0] ?? '')
    editor.synchronizeValues()
  },
})

const colour = (name: string, text: string, tooltip: string, command: string): Tool => ({
  name,
  text,
  tooltip,
  popup: (editor, _, close) =>
    ColorPickerWidget(
      editor,
      value => {
        editor.execCommand(command, false, value)
        close()
      },
      '',
    ),
})

/** Changes the selected letters, and keeps their formatting. */
const onLetters = (change: (text: string) => string) => (editor: IJodit) => {
  const { range } = editor.s
  const { startContainer, startOffset, endContainer, endOffset } = range
  const texts = editor.editorDocument.createTreeWalker(editor.editor, NodeFilter.SHOW_TEXT)
  while (texts.nextNode()) {
    const text = texts.currentNode as Text
    if (!range.intersectsNode(text)) continue
    const from = text === startContainer ? startOffset : 0
    const to = text === endContainer ? endOffset : text.length
    const changed = change(text.data.slice(from, to))
    // Inserts before it deletes: in this order the text stays selected, even if it grows.
    text.insertData(from, changed)
    text.deleteData(from + changed.length, to - from)
  }
}

/**
 * Removes a link. The browser does so only for selected words, so with just a cursor in the link all of it is selected
 * first.
 */
function unlink(editor: IJodit): void {
  const { range } = editor.s
  const link = range.collapsed && [...editor.editor.querySelectorAll('a')].find(one => range.intersectsNode(one))
  if (link) editor.s.select(link, true)
  editor.execCommand('unlink')
  // Otherwise the next typed letter would replace the selected words.
  if (link) editor.s.sel?.collapseToEnd()
}

/** The picture at the cursor, or the one that was clicked last. */
const chosenPicture = (editor: IJodit) => {
  const { range } = editor.s
  const pictures = [...editor.editor.querySelectorAll('img')]
  return pictures.find(one => range.intersectsNode(one)) ?? pictures.find(one => one === editor.buffer.get('picture'))
}

const placement = (name: string, text: string, tooltip: string, style: Partial<CSSStyleDeclaration>) =>
  tool(name, text, tooltip, editor => {
    const none = { float: '', display: '', marginLeft: '', marginRight: '' }
    const picture = chosenPicture(editor)
    if (!picture) return
    Object.assign(picture.style, none, style)
    // A picture that stays selected would be replaced by whatever is inserted next.
    editor.s.setCursorAfter(picture)
  })

/** Gives the picture a line of its own, between the words before and after it. */
function standAlone(picture: HTMLElement, block: HTMLElement): void {
  const rest = picture.ownerDocument.createRange()
  rest.selectNodeContents(block)
  rest.setStartAfter(picture)
  const [line, after] = [block.cloneNode() as HTMLElement, block.cloneNode() as HTMLElement]
  after.append(rest.extractContents())
  line.append(picture)
  block.after(line, after)
  for (const part of [block, after]) if (!part.textContent?.trim() && !part.querySelector('img, video')) part.remove()
}

/**
 * Tidies a text: paragraphs for boxes, one empty line in place of several, no classes, words on the left, pictures on
 * lines of their own.
 */
function layOut({ editor }: IJodit): void {
  if (editor.querySelector('div')) editor.innerHTML = withParagraphs(editor.innerHTML)
  for (const picture of editor.querySelectorAll<HTMLElement>('p > img')) {
    picture.style.float = ''
    if (picture.parentElement?.textContent?.trim()) standAlone(picture, picture.parentElement)
  }
  const isEmpty = (block: Element | null) =>
    block?.matches('p') && !block.textContent?.trim() && !block.querySelector('img, video')
  for (const block of [...editor.querySelectorAll<HTMLElement>('p')]) {
    if (isEmpty(block) && isEmpty(block.previousElementSibling)) block.remove()
    else block.style.textAlign = block.querySelector('img') && !block.textContent?.trim() ? 'center' : 'left'
  }
  for (const element of editor.querySelectorAll('[class]')) element.removeAttribute('class')
}

const now = (options: Intl.DateTimeFormatOptions) => (editor: IJodit) =>
  editor.s.insertHTML(new Intl.DateTimeFormat('zh-CN', options).format().replaceAll('/', '-'))

export const fonts = {
  '': '默认',
  'Microsoft YaHei, sans-serif': '微软雅黑',
  'SimSun, serif': '宋体',
  'SimHei, sans-serif': '黑体',
  'KaiTi, serif': '楷体',
  'Arial, sans-serif': 'Arial',
  'Times New Roman, serif': 'Times New Roman',
}

/** Words that are missing in the editor's own translation. */
export const words = {
  Src: '图片地址',
  Title: '标题',
  Alternative: '替代文字',
  Link: '链接',
  Classes: '样式类',
  top: '上',
  right: '右',
  bottom: '下',
  left: '左',
  'Lower Alpha': '小写字母',
  'Lower Greek': '小写希腊字母',
  'Lower Roman': '小写罗马数字',
  'Upper Alpha': '大写字母',
  'Upper Roman': '大写罗马数字',
}

interface Actions {
  openFiles: (kind: 'image' | 'video') => void
  /** While it is on, text is pasted without its formatting. */
  plainPaste: { on: boolean }
}

export function textTools({ openFiles, plainPaste }: Actions) {
  const border = tool('fontborder', '框', '字符边框', editor =>
    editor.s.commitStyle({ attributes: { style: { border: '1px solid' } } }),
  )
  const colours = [colour('forecolor', 'A', '字体颜色', 'forecolor'), colour('backcolor', '底', '背景色', 'background')]
  const placements = [
    placement('imagenone', '图·嵌', '图片：嵌入文字中', {}),
    placement('imageleft', '图·左', '图片：左浮动', { float: 'left' }),
    placement('imagecenter', '图·中', '图片：居中', { display: 'block', marginLeft: 'auto', marginRight: 'auto' }),
    placement('imageright', '图·右', '图片：右浮动', { float: 'right' }),
  ]
  const pictures = { ...tool('picture', '图片', '图片上传与图库', () => openFiles('image')), icon: 'image' }
  const headings: Tool = {
    name: 'headings',
    text: '标题',
    tooltip: '标题样式',
    list: { h1: '居中标题', h2: '左对齐标题', h3: '小标题' },
    childExec: (editor, _, { control }) => {
      const [tag] = control.args ?? []
      editor.execCommand('formatBlock', false, tag)
      for (const block of chosenBlocks(editor)) block.style.textAlign = tag === 'h1' ? 'center' : ''
      editor.synchronizeValues()
    },
  }

  return {
    /** The buttons above the text, in groups. */
    toolbar: [
      ...['fullsize', 'source', '|', 'undo', 'redo', '|', 'bold', 'italic', 'underline'],
      border,
      ...['strikethrough', 'superscript', 'subscript', 'eraser', 'copyformat'],
      tool('autotypeset', '排版', '自动排版', layOut),
      tool('blockquote', '引', '引用', editor => editor.execCommand('formatBlock', false, 'blockquote')),
      {
        ...tool('pasteplain', '纯', '纯文本粘贴模式', () => (plainPaste.on = !plainPaste.on)),
        isActive: () => plainPaste.on,
      },
      '|',
      ...colours,
      ...['ol', 'ul', 'selectall'],
      tool('cleardoc', '清空', '清空文档', editor => (editor.value = '')),
      '|',
      spacing('rowspacingtop', '段前', '段前距', 'marginTop'),
      spacing('rowspacingbottom', '段后', '段后距', 'marginBottom'),
      ...['lineHeight', '|'],
      headings,
      ...['paragraph', 'font', 'fontsize', '|'],
      tool('ltr', '左→', '从左向右输入', onBlocks({ direction: 'ltr' })),
      tool('rtl', '←右', '从右向左输入', onBlocks({ direction: 'rtl' })),
      tool('firstindent', '缩进', '首行缩进', onBlocks({ textIndent: '2em' })),
      ...['|', 'left', 'center', 'right', 'justify', '|'],
      tool(
        'touppercase',
        'AA',
        '字母大写',
        onLetters(text => text.toUpperCase()),
      ),
      tool(
        'tolowercase',
        'aa',
        '字母小写',
        onLetters(text => text.toLowerCase()),
      ),
      '|',
      'link',
      tool('unlink', '断链', '取消链接', unlink),
      '|',
      ...placements,
      '|',
      pictures,
      { ...tool('film', '视频', '视频', () => openFiles('video')), icon: 'video' },
      'hr',
      tool('date', '日期', '插入日期', now({ year: 'numeric', month: '2-digit', day: '2-digit' })),
      tool('time', '时间', '插入时间', now({ hour: '2-digit', minute: '2-digit', second: '2-digit' })),
    ],
    /** The buttons in the menu that opens beside selected words. */
    shortcuts: ['bold', 'italic', 'underline', 'strikethrough', border, ...colours, ...placements, pictures],
  }
}

/**
 * On scaled screens the frame around a selected picture may lie between two pixels. It then answers every "resize"
 * event with another one, without end, so events within an event are left out.
 */
export function resizeOnce({ e: events }: IJodit): void {
  const fire = events.fire.bind(events) as (...event: unknown[]) => unknown
  let isResizing = false
  const once = (...event: unknown[]) => {
    if (event[0] !== 'resize') return fire(...event)
    if (isResizing) return undefined
    isResizing = true
    try {
      return fire(...event)
    } finally {
      isResizing = false
    }
  }
  Object.assign(events, { fire: once })
}

/** Keeps the menu for selected words above the text: over the tools it would take their clicks. */
export function keepToolsFree({ e: events, workplace }: IJodit): void {
  events.on('afterOpenPopup', ({ container, parentElement }: IPopup) => {
    // A popup with a parent is a tool's own list.
    if (parentElement) return
    container.style.marginTop = ''
    const menu = container.getBoundingClientRect()
    const text = workplace.getBoundingClientRect()
    const top = Math.max(text.top, Math.min(menu.top, text.bottom - menu.height))
    container.style.marginTop = `${top - menu.top}px`
  })
}
