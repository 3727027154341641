import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openProgram } from './flow'
import { addGarments, almostLeave, customerCard, holdBack, openCounter, press, scan, type } from './steps'

const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click()
const card = (page: Page, name: string) => page.getByRole('article').filter({ hasText: name })
const act = (page: Page, name: string, action: string) =>
  card(page, name).getByRole('button', { name: action, exact: true }).click()
const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).click()
const save = (page: Page) => press(page, '保存活动')

test('a card is created from a template, and is on sale only while its activity runs', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  await press(page, '营销')
  await act(page, '衬衫洗护十次卡', '预览')
  await answer(page, '立即使用')
  await page.getByText('使用模板「衬衫洗护十次卡」创建活动').waitFor()
  await page.getByPlaceholder('请输入活动名称').fill('春季衬衫卡')
  await page.getByLabel('活动购买价').fill('88.00')
  await page.getByLabel('结束时间').fill('2099-05-31')
  await page.keyboard.press('Enter')
  await save(page)
  await page.getByText('活动草稿已创建').waitFor()
  await card(page, '春季衬衫卡').getByText('草稿').waitFor()
  const activity = state.activities.at(-1)!
  // The activity runs until the end of its last day.
  expect(new Date(activity.end_time! * 1000)).toEqual(new Date(2099, 4, 31, 23, 59, 59))

  // The activity is published, but the answer gets lost. The list shows it all the same.
  backend.misbehave({ path: 'laundry/marketing_activity/*/publish', how: 'lose-answer' })
  await act(page, '春季衬衫卡', '发布')
  await answer(page, '发布活动')
  await page.getByText('发布活动「春季衬衫卡」：网络连接失败').waitFor()
  await card(page, '春季衬衫卡').getByText('进行中').waitFor()

  const member = state.members.find(
    ({ site_id, status, member_id }) =>
      site_id === 102 && status === 1 && !state.cards.some(one => one.member_id === member_id),
  )!
  await press(page, '会员')
  await page.getByLabel('搜索会员').fill(member.mobile)
  await page.keyboard.press('Enter')
  await page.locator('.detail > header').getByText(member.mobile).waitFor()
  await tab(page, '卡项信息')
  await press(page, '开通卡项')
  await page.getByRole('combobox', { name: '卡项活动' }).click()
  await page.getByRole('option', { name: '春季衬衫卡' }).click()
  await page.getByText('我已确认门店实际收到 ¥ 88.00').click()
  await press(page, '确认登记并开通')
  await page.getByRole('cell', { name: '春季衬衫卡' }).waitFor()

  await openCounter(page)
  await customerCard(page).press('Enter')
  await page.getByLabel('搜索会员').fill(member.mobile)
  await page.keyboard.press('Enter')
  await customerCard(page).getByText(member.mobile).waitFor()
  await addGarments(page, '长袖衬衫')
  await press(page, '卡项')
  await page.getByRole('combobox', { name: '选择卡项权益' }).click()
  await page.getByRole('option', { name: '春季衬衫卡' }).click()
  await press(page, '确认使用卡项')
  await page.keyboard.press('Control+Enter')
  await press(page, '确认权益开单')
  await expect.poll(() => state.cards.at(-1)?.remaining_quantity).toBe(9)
  await press(page, '完成开单，稍后拍照，继续开单')

  await press(page, '营销')
  await tab(page, '我的活动')
  await act(page, '春季衬衫卡', '暂停')
  await answer(page, '暂停活动')
  await card(page, '春季衬衫卡').getByText('已暂停').waitFor()
  expect([activity.stage, activity.sold_quantity]).toEqual(['PAUSED', 1])

  // The activity was ended elsewhere. Pressing the open tab again shows that.
  activity.stage = 'ENDED'
  await tab(page, '我的活动')
  await card(page, '春季衬衫卡').getByText('已结束').waitFor()
})

/** Pastes a piece of a web page, plain text or pictures, as the browser puts them on the clipboard. */
const paste = (page: Page, text: string, types = ['text/html']) =>
  page.locator('.rich-text iframe').evaluate(
    (frame: HTMLIFrameElement, { text, types }) => {
      const clipboardData = new DataTransfer()
      for (const type of types) {
        if (type.startsWith('image/')) clipboardData.items.add(new File([text], 'photo', { type }))
        else clipboardData.setData(type, text)
      }
      const body = frame.contentDocument!.body
      body.focus()
      body.dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }))
    },
    { text, types },
  )

const dot =
  'data:image/png;base64,iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg=='

test('a text pasted from a web page is saved with its pictures, but without its scripts', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const { state } = backend
  await press(page, '营销')
  await tab(page, '我的活动')
  await press(page, '创建自定义活动')
  await page.getByPlaceholder('请输入活动名称').fill('会员日八折')
  await page.getByLabel('优惠值').click()
  await type(page, '80')
  await page.getByText('8折', { exact: true }).waitFor()
  await page.getByLabel('开始时间').first().focus()
  await scan(page, '6901234567892')
  const store = await holdBack(page, /sys\/ueditor$/)
  await paste(page, `<h2 onclick="steal()">会员日</h2><p>全场<b>八折</b><img src="${dot}"><script>steal()</script></p>`)
  // The activity can't be saved before the picture has been uploaded.
  const isHeldBack = () => page.getByRole('button', { name: '保存活动' }).isDisabled()
  await expect.poll(isHeldBack).toBe(true)
  // The editor treats changes within a second as one step, so this waits for a second.
  await page.evaluate(() => new Promise(resolve => setTimeout(resolve, 1000)))
  await store()
  await expect.poll(isHeldBack).toBe(false)
  // Undo brings back the picture as it was pasted; what is saved is still the uploaded one.
  await press(page, '撤销')
  await save(page)
  await card(page, '会员日八折').waitFor()
  const activity = state.activities.at(-1)!
  expect(activity.content).toMatch(/会员日<\/h2>.*<img src="http:[^"]+\/upload\/editor\/[^"]+\.png"/s)
  expect(activity.content).not.toContain('steal')
  expect(activity.start_time).toBeNull()

  // A text that was written elsewhere is kept exactly, as long as nobody changes it. Undo changes nothing either.
  const content = '会员日 <b>八折</b><style>.el-drawer { display: none }</style>'
  activity.content = content
  await act(page, '会员日八折', '编辑')
  await page.frameLocator('.rich-text iframe').getByText('八折').click()
  await page.keyboard.press('Control+z')
  // The answer gets lost, so the owner saves again.
  backend.misbehave({ method: 'PUT', path: 'laundry/marketing_activity/*', how: 'lose-answer' })
  await page.getByLabel('优惠值').fill('75')
  await save(page)
  await page.getByText('网络连接失败').waitFor()
  await save(page)
  await page.getByText('活动已更新').waitFor()
  expect(activity).toMatchObject({ content, rule: { discount_value: '75.0000' } })

  await press(page, '创建自定义活动')
  await page.getByPlaceholder('请输入活动名称').fill('会员码活动')
  await page.getByLabel('优惠值').fill('90')
  await press(page, '纯')
  await paste(page, '<section>凭<b>会员码</b></section><p>&lt;i&gt;到店&lt;/i&gt;</p>')
  // Its dialogs can be reached even when the editor fills the window.
  await press(page, '全屏编辑')
  await press(page, '图片上传与图库')
  await press(page, '粘贴的图片')
  await press(page, '全屏编辑')
  // The next picture is placed beside the former one, and doesn't replace it.
  await page.frameLocator('.rich-text iframe').locator('img').click()
  await press(page, '图·左')
  await press(page, '图片上传与图库')
  await press(page, '粘贴的图片')
  await save(page)
  await card(page, '会员码活动').waitFor()
  const draft = state.activities.at(-1)!
  expect(draft.content).toMatch(
    /^<p>凭会员码<\/p><p>&lt;i&gt;到店&lt;\/i&gt;<img src="http:[^"]+" style="float: left;?"><img src="http:[^"]+"><\/p>$/,
  )

  // Scripts are also removed from what is typed into the source view; styles are kept.
  await act(page, '会员码活动', '编辑')
  await press(page, '清空')
  await paste(page, '　　到店\r\n\r\n　　出示', ['text/plain'])
  // A picture in a text document can't be pasted, since its file stays on its owner's computer.
  await paste(page, '，<img src="file:///C:/1.png"><a>谢谢</a>')
  await page.getByText('文档中的图片不能随文字粘贴').waitFor()
  await page.keyboard.press('ArrowLeft')
  await page.getByRole('button', { name: '取消链接' }).first().click()
  await type(page, '!')
  await press(page, '改变模式')
  const source = page.locator('.rich-text textarea:visible')
  expect(await source.inputValue()).toBe('<p>　　到店</p><p>　　出示，谢谢!</p>')
  const styled = '<p class="lead" style="letter-spacing:2px">到店出示</p>'
  await source.fill(`${styled}<script>steal()</script>`)
  await save(page)
  await page.getByText('活动内容中的脚本、表单和内嵌网页已移除').waitFor()
  await expect.poll(() => draft.content).toBe(styled)
})

test('an edited offer is not lost by a stray press', async () => {
  const program = await openProgram({ as: 'chain-owner' })
  const { page, backend } = program
  const activity = backend.state.activities.findLast(one => one.activity_name === '新客体验洗护')!
  await press(page, '营销')
  await tab(page, '我的活动')
  await act(page, '新客体验洗护', '编辑')
  const cross = page.locator('.el-drawer__close-btn')
  await page.getByLabel('活动购买价').fill('19.90')
  await almostLeave(page, '营销活动尚未保存。')
  await page.getByRole('button', { name: '关闭', exact: true }).first().click()
  await program.answerDialog('留下')

  // One of two photos has a format that the back-end refuses; the other one is still uploaded.
  await paste(page, 'photo', ['image/heic', 'image/png'])
  const pictures = page.frameLocator('.rich-text iframe').locator('img')
  await pictures.waitFor({ state: 'attached' })
  // No menu covers the tools while a large picture or a long text is selected. A picture that hadn't loaded on its web
  // page is left out.
  const large = `<img src="data:image/svg+xml,%3Csvg/%3E"><img src="${dot}" width="400" height="300">`
  await paste(page, `<p>${large}</p>${'<p>到店出示</p>'.repeat(20)}`)
  await pictures.first().click()
  await press(page, '图·嵌')
  expect(await pictures.count()).toBe(2)
  await page.keyboard.press('Control+a')
  const top = async (part: string) => (await page.locator(part).boundingBox())!.y
  expect(await top('.jodit-popup')).toBeGreaterThanOrEqual(await top('.jodit-workplace'))
  await press(page, '全屏编辑')
  await cross.waitFor({ state: 'hidden' })
  await press(page, '全屏编辑')

  backend.misbehave({ method: 'PUT', path: 'laundry/marketing_activity/*', how: { refuse: '系统繁忙，请稍后重试' } })
  const refuse = await holdBack(page, /marketing_activity\/\d+$/, { times: 1 })
  await save(page)
  // The save is refused after the drawer was closed. The message names the activity.
  await cross.click()
  await refuse()
  await page.getByText('保存活动「新客体验洗护」：系统繁忙，请稍后重试').waitFor()

  await act(page, '新客体验洗护', '编辑')
  await page.getByText('包含附加服务').click()
  await save(page)
  await page.getByText('活动已更新').waitFor()
  expect(activity.rule).toMatchObject({ include_extra: 1 })
  await act(page, '新客体验洗护', '恢复')
  await answer(page, '恢复活动')
  await card(page, '新客体验洗护').getByText('进行中').waitFor()

  // Three quick clicks delete one recharge tier only, and the Enter after them none.
  await press(page, '创建自定义活动')
  await page.getByRole('combobox', { name: '活动类型' }).click({ force: true })
  await page.getByRole('option', { name: '充值活动' }).click()
  for (let tier = 0; tier < 4; tier++) await press(page, '新增档位')
  const remove = page.getByRole('button', { name: '删除', exact: true })
  await remove.first().click({ clickCount: 3 })
  await page.keyboard.press('Enter')
  expect(await remove.count()).toBe(3)

  // A typed start is kept when the end's calendar is opened. Without a start, the activity would begin at once.
  const [start, end] = ['开始时间', '结束时间'].map(name => page.getByLabel(name).first())
  await start!.click()
  await type(page, '2040-01-05')
  await end!.locator('..').locator('.el-icon').first().click()
  await expect.poll(() => start!.inputValue()).toMatch('2040-01-05')
})

test('a withdrawal is applied for only once, even if no answer comes', async () => {
  const { page, backend } = await openProgram({ as: 'chain-owner' })
  const promoter = backend.state.promoters.get(102)!
  promoter.available_amount = '5000.00'
  await press(page, '营销')
  await tab(page, '推广中心')
  const transfer = async (amount: string) => {
    await press(page, '转入服务账户')
    const box = (title: string) => page.getByRole('dialog', { name: title })
    await box('转入服务账户').getByRole('textbox').fill(amount)
    await page.keyboard.press('Enter')
    // A second Enter doesn't answer the question that follows.
    await box('确认转入').waitFor()
    await page.keyboard.press('Enter')
    await box('确认转入').getByRole('button', { name: '确认转入' }).click()
  }
  await page.getByText('¥ 5000.00').first().waitFor()
  // A colleague has withdrawn most of the money already.
  promoter.available_amount = '1286.50'
  await transfer('3000')
  await page.getByText('提现金额不能超过可提现收益').waitFor()
  await page.getByText('¥ 1286.50').first().waitFor()
  backend.misbehave({ path: 'laundry/promoter/withdraw', how: 'lose-answer' })
  await transfer('286.50')
  await page.getByText('提现申请可能已提交').waitFor()
  await page.getByText('¥ 1000.00').first().waitFor()
  expect(promoter).toMatchObject({ available_amount: '1000.00', frozen_amount: '486.50' })

  // The application succeeds, but the amount can't be read again: the old one stays on the screen, with a warning.
  backend.misbehave({ path: 'laundry/promoter/overview', how: '500-envelope' })
  await transfer('50')
  await page.getByText('显示的可提现金额可能已经申请').waitFor()
  expect(promoter.available_amount).toBe('950.00')

  await press(page, '生成推广海报')
  const [poster] = await Promise.all([page.waitForEvent('download'), press(page, '保存海报')])
  expect(poster.suggestedFilename()).toBe('推广海报-YZ2026.png')
})
