import { ElMessageBox } from 'element-plus'
import type { Question } from './confirmThen'

export interface ReasonQuestion extends Omit<Question, 'no'> {
  placeholder?: string
  /** Said when there is no text, or more than `longest` characters. */
  complaint: string
  longest?: number
  multiline?: boolean
}

/** The trimmed text, or null when the user thought better of it. */
export async function askReason(question: ReasonQuestion): Promise<string | null> {
  const { title, text, yes, placeholder, complaint, longest = Infinity, multiline } = question
  const isGood = (entry: string | null) => {
    const length = entry?.trim().length ?? 0
    return length > 0 && length <= longest
  }
  const answer = await ElMessageBox.prompt(text, title, {
    type: 'warning',
    confirmButtonText: yes,
    inputType: multiline ? 'textarea' : 'text',
    inputPlaceholder: placeholder,
    inputValidator: entry => isGood(entry) || complaint,
  }).catch(() => null)
  return answer?.value.trim() ?? null
}
