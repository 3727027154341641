import type { FormItemRule, FormRules } from 'element-plus'

const required = (message: string): FormItemRule => ({ required: true, message, trigger: 'blur' })

/** Numbers that a login can be bound to. */
export const mobileRules = (missing = '请输入手机号'): FormItemRule[] => [
  required(missing),
  { pattern: /^1[3-9]\d{9}$/, message: '请输入正确的手机号', trigger: 'blur' },
]

export const smsCodeRules: FormItemRule[] = [
  required('请输入验证码'),
  { pattern: /^\d{4}$/, message: '请输入四位验证码', trigger: 'blur' },
]

/** For the entry of `useMobileCode`. */
export const mobileCodeRules: FormRules = { mobile: mobileRules(), mobile_code: smsCodeRules }
