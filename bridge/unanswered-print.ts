/** Why a print has failed whose end the printer never told: nobody may take it for one that surely didn't come out. */
export const unansweredPrint = '打印机没有答复，纸张仍可能打出，请先查看打印机，没有打出再补打'
