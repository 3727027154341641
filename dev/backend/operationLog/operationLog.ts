import { pageOf, Refusal, type Routes } from '../frame'
import type { State } from '../state'

export function operationLogRoutes({ admin }: Routes, state: State) {
  admin.get('site/log', 'auth_log', ({ account, query, lists }) => {
    const [from = '', to = '9'] = lists.create_time ?? []
    const timeOf = (seconds: number) => new Date(seconds * 1000).toLocaleString('sv-SE')
    const found = state.operationLogs.filter(
      ({ site_id, username, type, url, create_time }) =>
        site_id === account.site_id &&
        (!query.username || username === query.username) &&
        (!query.type || type === query.type) &&
        url.includes(query.url ?? '') &&
        timeOf(create_time) >= from &&
        timeOf(create_time) <= to,
    )
    return pageOf(found.toReversed(), query)
  })
  admin.get('site/log/:id', 'auth_log', ({ account, id }) => {
    const found = state.operationLogs.find(log => log.id === id && log.site_id === account.site_id)
    if (!found) throw new Refusal('日志不存在')
    return found
  })
}
