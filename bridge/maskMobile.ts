/** 138****8000, on paper and in its preview. What isn't a number of digits only stays as it is. */
export const maskMobile = (mobile: unknown) =>
  String(mobile ?? '')
    .trim()
    .replace(/^(\d{3})\d+(\d{4})$/, '$1****$2')
