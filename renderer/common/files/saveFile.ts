/** An ordinary download of the page: of bytes, or of what a data address holds. */
export function saveFile(name: string, content: Blob | string): void {
  const address = typeof content === 'string' ? content : URL.createObjectURL(content)
  const link = document.createElement('a')
  link.href = address
  link.download = name
  document.body.append(link)
  link.click()
  link.remove()
  if (address !== content) setTimeout(() => URL.revokeObjectURL(address), 1000)
}
