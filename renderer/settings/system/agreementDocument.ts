// Agreements can't run scripts, send forms or load anything except pictures, and their links open nothing.
const head = `<!doctype html><html lang="zh-CN"><head><meta charset="utf-8">
<meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src https: http: data:; style-src 'unsafe-inline'; base-uri 'none'; form-action 'none'">
<base target="_blank">
<style>
  body { margin: 0; padding: 24px; color: #102b54; font: 15px/1.8 'Microsoft YaHei', 'Noto Sans CJK SC', sans-serif; overflow-wrap: anywhere; }
  img { max-width: 100%; height: auto; }
  table { width: 100%; border-collapse: collapse; }
  td, th { padding: 8px; border: 1px solid #e3e8ef; }
  .none { color: #526588; text-align: center; }
</style></head><body>`

/** A complete document for a sandboxed frame. */
export const agreementDocument = (content: string) =>
  `${head}${content || '<p class="none">暂无正文</p>'}</body></html>`
