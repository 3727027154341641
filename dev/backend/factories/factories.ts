import type { AccessibleFactory, FactoryInfo } from '../../../renderer/api/factory'
import { anyone, type Routes } from '../frame'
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
      .map(({ id, factory_name, status }, at) => ({ id, factory_name, status, is_default: at === 0 ? 1 : 0 })),
  )
}
