export interface KnowledgeFile {
  name: string
  attachment_type: 'MAIN' | 'COVER' | 'OTHER'
  /** Nobody can download it. */
  isLocked?: boolean
  size: number
  /** Called when somebody reads or downloads the file, since some are large. */
  bytes: () => Uint8Array<ArrayBuffer>
}

export function file(name: string, size: number, known: Partial<KnowledgeFile> = {}): KnowledgeFile {
  // Every byte depends on its position, so that a damaged download can be recognised.
  const bytes = () => new Uint8Array(size).map((_, at) => at * 31 + (at >> 8))
  return { name, attachment_type: 'MAIN', size, bytes, ...known }
}

export function pdf(name: string, pages: number, title: string): KnowledgeFile {
  const bytes = pdfOf(Array.from({ length: pages }, (_, at) => `${title} 第 ${at + 1} 页`))
  return { name, attachment_type: 'MAIN', size: bytes.length, bytes: () => bytes }
}

/** A4 pages in a Chinese font that isn't embedded, as office programs like to write them. */
function pdfOf(pages: string[]): Uint8Array<ArrayBuffer> {
  const hex = (text: string) => [...text].map(char => (char.codePointAt(0) ?? 0).toString(16).padStart(4, '0')).join('')
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Count ${pages.length} /Kids [${pages.map((_, at) => `${6 + at * 2} 0 R`).join(' ')}] >>`,
    '<< /Type /Font /Subtype /Type0 /BaseFont /STSong-Light /Encoding /UniGB-UCS2-H /DescendantFonts [4 0 R] >>',
    '<< /Type /Font /Subtype /CIDFontType0 /BaseFont /STSong-Light /DW 1000 /FontDescriptor 5 0 R ' +
      '/CIDSystemInfo << /Registry (Adobe) /Ordering (GB1) /Supplement 4 >> >>',
    '<< /Type /FontDescriptor /FontName /STSong-Light /Flags 4 /FontBBox [-25 -254 1000 880] /ItalicAngle 0 ' +
      '/Ascent 880 /Descent -120 /CapHeight 880 /StemV 93 >>',
    ...pages.flatMap((text, at) => {
      const drawing = `BT /F1 28 Tf 72 740 Td <${hex(text)}> Tj ET`
      const page = `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents ${7 + at * 2} 0 R `
      return [
        `${page}/Resources << /Font << /F1 3 0 R >> >> >>`,
        `<< /Length ${drawing.length} >>\nstream\n${drawing}\nendstream`,
      ]
    }),
  ]
  let text = '%PDF-1.4\n'
  const places = objects.map((object, at) => {
    const place = text.length
    text += `${at + 1} 0 obj\n${object}\nendobj\n`
    return `${String(place).padStart(10, '0')} 00000 n \n`
  })
  const table = `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n${places.join('')}`
  const start = text.length
  text += `${table}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${start}\n%%EOF\n`
  return new TextEncoder().encode(text)
}
