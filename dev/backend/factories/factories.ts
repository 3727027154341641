import type { AccessibleFactory, FactoryInfo, FactoryUpdate } from '../../../renderer/api/factory'
import type { Account } from '../accounts/accounts'
import { anyone, type Call, Refusal, type Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    factories: FactoryInfo[]
  }
}

export function seedFactories(state: State): void {
  state.factories = [
    {
      id: 31,
      factory_code: 'JC01',
      factory_name: '锦川洗涤工厂城东厂区',
      status: 1,
      contact_name: '罗建国',
      contact_mobile: '13800010005',
      address: '城东工业园兴业路 18 号',
      remark: '',
    },
    {
      id: 32,
      factory_code: 'JC02',
      factory_name: '锦川洗涤工厂临港厂区',
      status: 1,
      contact_name: '方志强',
      contact_mobile: '13800010032',
      address: '临港物流园 B 区 6 栋',
      remark: '皮具与皮草专线',
    },
  ]
}

export function factoryRoutes({ admin }: Routes, state: State) {
  admin.get('laundry/factory/access', anyone, ({ account }): AccessibleFactory[] =>
    state.factories
      .filter(({ id }) => account.factories.includes(id))
      .map(({ id, factory_name, status }) => ({
        id,
        factory_name,
        status,
        is_default: id === account.default_factory_id ? 1 : 0,
      })),
  )
  admin.get('laundry/factory/:id', 'laundry_factory_info', ({ account, id }) => factoryOf(state, account, id))
  admin.put('laundry/factory/:id', 'laundry_factory_edit', ({ account, id, body }: Call<FactoryUpdate>) => {
    if (!body.factory_name?.trim()) throw new Refusal('请输入工厂名称')
    Object.assign(factoryOf(state, account, id), body)
  })
}

/** The factory, if the user works there. */
export function factoryOf(state: State, { factories }: Account, id: number): FactoryInfo {
  const factory = factories.includes(id) && state.factories.find(factory => factory.id === id)
  if (!factory) throw new Refusal('没有该工厂的操作权限', 403)
  return factory
}
