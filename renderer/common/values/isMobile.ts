/** Accepts any customer's number. A login can be bound to fewer numbers than these. */
export const isMobile = (text: string) => /^1\d{10}$/.test(text)
