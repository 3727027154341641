import type { FormItemRule } from 'element-plus'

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

export const newPasswordRules: FormItemRule[] = [
  required('请输入新密码'),
  { min: 6, max: 40, message: '新密码需为 6～40 位', trigger: 'blur' },
]

export const repeatedPasswordRules = (password: () => string): FormItemRule[] => [
  required('请再次输入新密码'),
  {
    validator: (_rule, repeated) => repeated === password(),
    message: '两次输入的新密码不一致',
    trigger: 'blur',
  },
]
