import { everybodysPassword } from './accounts/accounts'
import { startBackend } from './server'

const purposes = { login: '登录', reset: '重置密码', binding: '绑定手机号' }

const backend = await startBackend({ port: Number(process.env.BACKEND_PORT ?? 5860) })
backend.state.showCode = ({ purpose, mobile, code }) => console.log(`${purposes[purpose]}验证码 ${mobile}: ${code}`)

console.log(`Back-end ready at ${backend.address}`)
console.log(
  `Accounts: by name with the password ${everybodysPassword}, by mobile number with a code that is printed here`,
)
for (const { username, real_name, mobile, site_id } of backend.state.accounts) {
  const site = backend.state.sites.find(site => site.site_id === site_id)
  console.log(`  ${username.padEnd(15)}${mobile.padEnd(13)}${real_name}, ${site?.site_name}`)
}

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void backend.stop())
