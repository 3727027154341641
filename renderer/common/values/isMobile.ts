/** Any customer's number; the numbers that a login can be bound to are fewer. */
export const isMobile = (text: string) => /^1\d{10}$/.test(text)
