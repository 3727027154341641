/** Shown for a failure that says nothing itself. */
export const failure = '操作失败，请稍后重试'
