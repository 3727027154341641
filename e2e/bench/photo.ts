import { addOrder } from '../../dev/backend/orders/addOrder'
import { startProgram } from '../program'
import { milliseconds, slowDown } from './timing'

/** From the key that takes a photo until the next one can be taken: the photo is on the disk by then. */
export async function photoTaken(slowdown: number): Promise<string> {
  const { page, backend, stop } = await startProgram({ as: 'chain-owner', camera: true })
  const order = addOrder(backend.state, { services: ['长袖衬衫'], progress: 'new' })
  await page.getByRole('navigation', { name: '主导航' }).waitFor()
  await page.evaluate(id => (location.hash = `#/order-photo/${id}`), order.id)
  const button = page.getByRole('button', { name: 'Space 拍照' })
  await button.waitFor()
  await slowDown(page, slowdown)
  const times: number[] = []
  for (let run = 0; run < 9; run++) {
    times.push(
      await button.evaluate(async (capture: HTMLButtonElement) => {
        const start = performance.now()
        const ready = new Promise<void>(resolve => {
          const observer = new MutationObserver(() => {
            if (capture.disabled) return
            observer.disconnect()
            resolve()
          })
          observer.observe(capture, { attributeFilter: ['disabled'] })
        })
        document.body.dispatchEvent(new KeyboardEvent('keydown', { key: ' ', code: 'Space', bubbles: true }))
        await ready
        return performance.now() - start
      }),
    )
    await page.waitForTimeout(500)
  }
  await stop()
  return milliseconds(times)
}
