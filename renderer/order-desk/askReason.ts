import { ElMessageBox } from 'element-plus'
import { answerOf, type Question } from '../common/deeds/confirmThen'

interface ReasonQuestion extends Omit<Question, 'danger'> {
  placeholder?: string
  /** Said when there is no text, or more than `longest` characters. */
  complaint: string
  longest?: number
  multiline?: boolean
}

/** Asks for a text. Returns it trimmed, or null if the user cancelled. */
export async function askReason(question: ReasonQuestion): Promise<string | null> {
  const { title, text, yes, no, placeholder, complaint, longest = Infinity, multiline } = question
  const isGood = (entry: string | null) => {
    const length = entry?.trim().length ?? 0
    return length > 0 && length <= longest
  }
  const answer = await answerOf(
    ElMessageBox.prompt(text, title, {
      type: 'warning',
      confirmButtonText: yes,
      cancelButtonText: no,
      inputType: multiline ? 'textarea' : 'text',
      inputPlaceholder: placeholder,
      inputValidator: entry => isGood(entry) || complaint,
    }),
  )
  return answer?.value.trim() ?? null
}
