/** Downloads bytes, or what a data address holds, as any web page does. */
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
