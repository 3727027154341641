import { expect, test, vi } from 'vitest'
import { ApiError, isRefusal } from '../core/client'
import { useSubmission } from './useSubmission'

const auth = vi.hoisted(() => ({ token: 'mine' }))
vi.mock('../core/useAuthStore', () => ({ useAuthStore: () => auth }))

const refused = new ApiError('库存不足', 400, {}, 200)
const lost = new ApiError('网络连接失败')

function submission(creations: (number | Error)[], endings: ('done' | Error)[], isBooked: boolean | Error = false) {
  const sent: string[] = []
  const next = async <T>(name: string, answers: (T | Error)[]) => {
    sent.push(name)
    const answer = answers.shift()
    if (answer instanceof Error) throw answer
    return answer as T
  }
  let key = 0
  const { state, submit } = useSubmission<number, number>({
    create: request => next(`create ${request}`, creations),
    finish: id => next(`finish ${id}`, endings),
    isFinished: async () => {
      if (isBooked instanceof Error) throw isBooked
      return isBooked
    },
  })
  const press = () =>
    submit(() => ++key)
      .then(() => 'done')
      .catch((error: Error) => error.message)
  return { sent, state, submit: () => submit(() => ++key), press }
}

test('after a refused creation the fields can be changed, after a lost answer the same is sent again', async () => {
  const { sent, state, press } = submission([refused, lost, 7], ['done'])
  expect([await press(), state.request]).toEqual(['库存不足', null])
  expect([await press(), state.request]).toEqual(['网络连接失败', 2])
  expect([await press(), state.request, state.created]).toEqual(['done', null, null])
  expect(sent).toEqual(['create 1', 'create 2', 'create 2', 'finish 7'])
})

test('a created record isn’t created again, and the back-end’s records tell whether it has taken effect', async () => {
  const open = submission([7], [refused, 'done'])
  expect([await open.press(), open.state.created]).toEqual(['库存不足', 7])
  expect(await open.press()).toBe('done')
  expect(open.sent).toEqual(['create 1', 'finish 7', 'finish 7'])
  expect(await submission([7], [lost], true).press()).toBe('done')
  // If the records can't be read, that stays open, whatever the answer was.
  const unread = await submission([7], [refused], lost)
    .submit()
    .catch((error: Error) => error)
  expect([(unread as Error).message, isRefusal(unread)]).toEqual(['库存不足', false])
})

test('nothing is continued in the name of the next user, who is told so', async () => {
  const { sent, press } = submission([7], ['done'])
  const pressed = press()
  auth.token = 'another'
  expect([await pressed, sent]).toEqual(['登录已变更，本次未完成', ['create 1']])
})
