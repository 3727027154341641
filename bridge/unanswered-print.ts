/** Said when the printer never reported the end of a print. Unlike after a failure, the paper may still come out. */
export const unansweredPrint = '打印机没有答复，纸张仍可能打出，请先查看打印机，没有打出再补打'
