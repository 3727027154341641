import type { UpdateContext, UpdateRelease } from '../../../bridge/desktop-api'
import { type OpenCall, Refusal, type Routes } from '../frame'
import type { State } from '../state'

declare module '../state' {
  interface State {
    update: Update
  }
}

/** The answer to the update check. Set `offered` in the seed to see the update dialog. */
export interface Update {
  offered: boolean
  forced: boolean
  release: UpdateRelease
}

export function seedPlatform(state: State): void {
  state.update = {
    offered: false,
    forced: false,
    release: {
      version: '0.2.0',
      version_code: 200,
      channel: 'STABLE',
      platform: 'WIN32',
      arch: 'X64',
      package_type: 'NSIS',
      release_level: 'NORMAL',
      file_name: 'laundry-pos-0.2.0.exe',
      file_url: 'https://download.example.com/laundry-pos-0.2.0.exe',
      sha512: Buffer.alloc(64, 7).toString('base64'),
      file_size: 96_468_992,
      publisher_name: 'Example Co.',
      title: '收衣更快，打印更稳',
      release_notes: [
        { title: '收衣开单提速', detail: '服务目录按使用频率排列，常用衣物一步选中。' },
        { title: '打印重试', detail: '打印机缺纸恢复后，未完成的水洗唛自动继续打印。' },
        { title: '照片上传', detail: '网络不稳定时，衣物照片会在恢复后自动补传。' },
      ],
      published_at: Math.floor(Date.now() / 1000) - 86_400,
    },
  }
}

const paragraphs = (...texts: string[]) => texts.map(text => `<p>${text}</p>`).join('')

const agreements: Record<string, { title: string; content: string }> = {
  user_agreement: {
    title: '用户协议',
    content: `<h2>一、服务内容</h2>${paragraphs(
      '澄岚净舍为洗衣门店与洗涤工厂提供收衣、订单、会员、库存与结算等经营管理服务。',
      '您应保证注册信息真实、准确，并妥善保管登录账号与密码。',
    )}<h2>二、使用规范</h2>${paragraphs(
      '您不得利用本软件从事违反法律法规的活动，不得干扰服务的正常运行。',
      '门店对其录入的订单、价格与收款记录的真实性负责。',
    )}<h2>三、协议变更</h2>${paragraphs('协议内容变更时，我们会在软件内提前公示。')}`,
  },
  privacy_policy: {
    title: '隐私政策',
    content: `<h2>我们收集的信息</h2>${paragraphs(
      '为完成洗护服务，我们会处理顾客的姓名、手机号与衣物照片。',
      '照片仅用于收衣留证与交付核对，不会用于其他目的。',
    )}<h2>信息的保存</h2>${paragraphs('数据保存在境内，门店注销后按法律要求删除或匿名化。')}`,
  },
  software_license: {
    title: '软件许可协议',
    content: `<h2>许可范围</h2>${paragraphs(
      '我们授予您在门店或工厂的电脑上安装和使用本软件的非独占许可。',
      '您不得对本软件进行反向工程、出租或转让。',
    )}`,
  },
}

export function platformRoutes({ open, published }: Routes, state: State) {
  open.get('laundry/health', () => ({ status: 'ok' }))
  published.post(
    'laundry/pos/update/check',
    ({ body }: OpenCall<{ current_version: string; current_version_code: UpdateContext['versionCode'] }>) => {
      const { offered, forced, release } = state.update
      const newer = offered && release.version_code > body.current_version_code
      // If there is no newer version, the answer describes the installed one.
      const installed = { ...release, version: body.current_version, version_code: body.current_version_code }
      return { has_update: newer, force_update: newer && forced, release: newer ? release : installed }
    },
  )
  published.get('laundry/agreement/:code', ({ params }) => {
    const agreement = agreements[params.code ?? '']
    if (!agreement) throw new Refusal('协议尚未发布')
    return agreement
  })
}
