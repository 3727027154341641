import { expect, test } from 'vitest'
import type { ProductionCandidate } from '../../api/production'
import { completionPercent, findCandidates, type Station } from './production'

const counts = { DRAFT: 0, READY: 0, PROCESSING: 0, COMPLETED: 0, CANCELLED: 0 }
test.each([
  [{ DRAFT: 2, READY: 1, PROCESSING: 3, COMPLETED: 4 }, 40],
  [{ READY: 7, COMPLETED: 1 }, 13],
  [{ CANCELLED: 1, COMPLETED: 2 }, 67],
  [{ READY: null, COMPLETED: 2 }, 100],
  [{}, 0],
])('%j: %d %% are done', (some, percent) => expect(completionPercent({ ...counts, ...some })).toBe(percent))

const waiting = [
  ['XAB-1', '大衣', '水洗去渍后熨烫'],
  ['LI2', 'AB 衬衫', '干洗'],
  ['LI3', '领带', undefined],
].map(
  ([factory_item_code, service_name, wash_method_name]) =>
    ({ factory_order_no: 'JG1', factory_item_code, service_name, wash_method_name }) as ProductionCandidate,
)
test.each<[Station | null, string, string[]]>([
  [null, ' ', ['XAB-1', 'LI2', 'LI3']],
  [null, 'ab', ['XAB-1', 'LI2']],
  ['水洗', '', ['XAB-1']],
  ['单烫', '', ['XAB-1']],
  ['干洗', '大衣', []],
])('station %s, searched for "%s", has %j', (station, keyword, codes) =>
  expect(findCandidates(waiting, station, keyword).map(one => one.factory_item_code)).toEqual(codes),
)
