// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { editServiceItem, getServiceItem, type ServiceItem } from '../../api/catalogue'
import { saveOver } from '../../common/deeds/saveOver'
import { setFactoryModeOneByOne } from './factoryRun'

vi.mock('../../api/catalogue', () => ({ getServiceItem: vi.fn(), editServiceItem: vi.fn() }))

test('what was edited in a service while it is being sent to the factory is kept', async () => {
  let stored = { short_name: '', process_mode: 'STORE', default_process_mode: 'STORE' } as unknown as ServiceItem
  const write = async (edits: object) => void (stored = { ...stored, ...edits })
  const read = () => new Promise<ServiceItem>(resolve => setTimeout(resolve, 0, stored))
  vi.mocked(getServiceItem).mockImplementation(read)
  vi.mocked(editServiceItem).mockImplementation((_, body) => write(body))
  const [result] = await Promise.all([
    setFactoryModeOneByOne(
      [7],
      () => true,
      () => {},
    ),
    saveOver(() => ({ short_name: '长衬' }), { lock: 'service 7', read, write }),
  ])
  expect(result).toEqual({ updated_count: 1, failed_count: 0 })
  expect(stored).toMatchObject({ short_name: '长衬', process_mode: 'FACTORY' })
})
