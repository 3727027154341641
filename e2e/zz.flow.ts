import { test } from 'vitest'
import { openProgram } from './flow'
test('facts', async () => {
  const { page } = await openProgram({ as: 'chain-owner' })
  await page.evaluate(() => {
    for (const [at, type] of ['text', 'number', 'password'].entries()) {
      const i = document.createElement('input')
      i.type = type
      i.value = '12'
      i.id = 'x' + type
      i.setAttribute('inputmode', 'decimal')
      i.style.cssText = 'position:fixed;z-index:99999;top:' + (100 + at * 40) + 'px;left:300px;width:200px'
      document.body.append(i)
      i.focus()
      i.select()
    }
  })
  for (const type of ['text', 'number']) {
    const f = page.locator('#x' + type)
    for (const x of [5, 100])
      for (const way of ['unfocused', 'focused']) {
        const out = []
        await page.evaluate(() => (document.activeElement as HTMLElement).blur())
        await f.fill('1')
        await page.evaluate(() => (document.activeElement as HTMLElement).blur())
        if (way === 'focused') await f.focus()
        await f.click({ position: { x, y: 8 } })
        await page.keyboard.type('12', { delay: 80 })
        out.push(await f.inputValue())
        await f.click({ position: { x: 100, y: 8 } })
        await page.keyboard.type('3', { delay: 80 })
        out.push(await f.inputValue())
        await page.evaluate(() => (document.activeElement as HTMLElement).blur())
        await f.focus()
        await f.click({ position: { x, y: 8 } })
        await page.waitForTimeout(600)
        await f.click({ position: { x: 100, y: 8 } })
        await page.keyboard.type('4', { delay: 80 })
        out.push(await f.inputValue())
        console.log(type, way, x, out.join(' '))
      }
  }
})
