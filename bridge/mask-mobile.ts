/** 138****8000, on paper and in its preview. Anything but plain digits stays as it is. */
export const maskMobile = (mobile: unknown) =>
  String(mobile ?? '')
    .trim()
    .replace(/^(\d{3})\d+(\d{4})$/, '$1****$2')
