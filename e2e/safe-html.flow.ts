import { rolldown } from 'rolldown'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { type Program, startProgram } from './program'

// Whether HTML is clean depends on how a browser reads it, so this runs in the program's window.
let program: Program
beforeAll(async () => {
  const bundle = await rolldown({ input: 'renderer/common/sanitizeHtml.ts', platform: 'browser' })
  const { output } = await bundle.generate({ format: 'iife', name: 'cleaner' })
  program = await startProgram({ as: 'single-owner' })
  await program.page.evaluate(`${output[0].code}; globalThis.cleaner = cleaner`)
})
afterAll(() => program?.stop())

const harmless =
  '<section>周一</section><section>周二</section><h3>洗涤</h3><p>先<b>预洗</b>，再<span style="color: red">漂洗</span></p>' +
  '<table><tbody><tr><td colspan="2">水温</td></tr></tbody></table>'

test.each([
  [harmless, harmless],
  ['<img src="data:image/gif;base64,R0" onerror="steal()">', '<img src="data:image/gif;base64,R0">'],
  ['<script>steal()</script>好', '好'],
  ['<svg onload="steal()"><a href="javascript:steal()">x</a></svg>', ''],
  ['<style>body{display:none}</style><form action="https://evil"><input name="password">登录</form>', '登录'],
  ['<iframe src="https://evil"></iframe><object data="x"></object>', ''],
  ['<a href="https://example.com" target="_top" onclick="steal()">去</a>', '<a href="https://example.com">去</a>'],
  ['<a href="javascript:steal()">去</a><a href="http://example.com">去</a>', '<a>去</a><a>去</a>'],
  ['<p style="position: fixed; inset: 0; text-align: center">x</p>', '<p style="text-align: center">x</p>'],
  ['<b style="border-top-left-radius: 4px">x</b>', '<b style="border-top-left-radius: 4px">x</b>'],
  ['<p style="background-image: url(https://evil)">x</p>', '<p>x</p>'],
  ['<section style="background: url(ground.png); color: white">x</section>', '<section>x</section>'],
  [
    '<p dir="rtl"><img src="data:image/gif;base64,R0" style="float: right; z-index: 9"></p>',
    '<p dir="rtl"><img src="data:image/gif;base64,R0" style="float: right"></p>',
  ],
  ['<p id="app" class="el-dialog" data-x="1">x</p>', '<p>x</p>'],
])('%s', async (html, safe) => {
  expect(await program.page.evaluate(`cleaner.sanitizeHtml(${JSON.stringify(html)})`)).toBe(safe)
})

const written =
  '<style>.a { color: red }</style><!-- 价格 --><section class="a b" id="s1" style="box-sizing:border-box; background: url(&quot;https://a.cn/1.png&quot;)">' +
  '<p data-id="1">全场<b>八折</b>&nbsp;<a href="weixin://dl/chat" target="_blank">咨询</a></p></section>' +
  '<video src="/upload/a.mp4" controls="" webkit-playsinline="true"></video><img src="upload/a.png" width="100%">' +
  '<svg viewBox="0 0 1 1"><circle r="1"></circle></svg>'

test.each([
  [written, written],
  ['<p class="a">好<script>steal()</script></p>', '<p class="a">好</p>'],
  ['<img src="a.png" onerror="steal()"><a href="java\tscript:steal()">去</a>', '<img src="a.png"><a>去</a>'],
  ['<form action="https://evil"><input name="password">登录</form>', '登录'],
  ['好<iframe src="https://evil"></iframe><object data="x"></object><embed src="x"><base href="https://evil">', '好'],
  ['<svg onload="steal()"><animate attributeName="href" to="javascript:steal()"></animate></svg>', '<svg></svg>'],
])('customers see %s', async (html, safe) => {
  expect(await program.page.evaluate(`cleaner.withoutScripts(${JSON.stringify(html)})`)).toBe(safe)
})

test('a link in an article opens in the browser, and the window stays on its page', async () => {
  const { page, backend } = program
  for (const article of backend.state.knowledge) {
    article.content =
      '<a href="https://example.com/help">视频教程</a><img src="none" onerror="location = \'about:blank\'">'
  }
  const address = page.url()
  await page.getByRole('button', { name: '操作帮助' }).click()
  await page.getByText('查看完整操作手册').click()
  await page.getByRole('link', { name: '视频教程' }).click()
  await expect.poll(program.opened).toEqual(['https://example.com/help'])
  expect(page.url()).toBe(address)
})
