/** 12,000. What is rounded to 0 has no minus. */
export const wholeNumber = (value: number) => (Math.round(value) || 0).toLocaleString('zh-CN')
