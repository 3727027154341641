/** 12,000. What is rounded to nothing has no sign. */
export const wholeNumber = (value: number) => (Math.round(value) || 0).toLocaleString('zh-CN')
