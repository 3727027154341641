import type { KnowledgeRecord } from './knowledge'
import { file, pdf } from './files'

type Material = Partial<KnowledgeRecord> & Pick<KnowledgeRecord, 'category_id' | 'title' | 'summary'>

/** Every type, free and paid, with one file, several and none. */
export const materials: Material[] = [
  {
    category_id: 6,
    title: '打印机驱动下载',
    summary: '小票、水洗唛与挂签打印机的驱动安装包。',
    document_type: 'ZIP',
    files: [file('打印机驱动.zip', 40 * 2 ** 20)],
  },
  {
    category_id: 5,
    title: '洗护服务标准手册',
    summary: '全部品类的分拣、洗涤、熨烫与质检标准。',
    document_type: 'PDF',
    files: [pdf('洗护服务标准手册.pdf', 200, '洗护服务标准')],
  },
  {
    category_id: 5,
    title: '真丝与羊绒护理规范',
    summary: '高档面料的识别、去渍与水洗要点。',
    document_type: 'SOP',
    content: '<h3>真丝</h3><p>30 ℃ 以下水洗，不可拧绞，阴干。</p><h3>羊绒</h3><p>平铺晾干，低温熨烫。</p>',
    files: [
      file('护理规范.docx', 180_000),
      file('面料对照表.xlsx', 64_000, { attachment_type: 'OTHER' }),
      file('内部讲义.pptx', 900_000, { attachment_type: 'OTHER', isLocked: true }),
    ],
  },
  {
    category_id: 6,
    title: '新员工收衣培训视频',
    summary: '收衣三步：看瑕疵、掏口袋、开订单。',
    document_type: 'VIDEO',
    content: '<p>观看后请完成随堂练习。</p><video src="/videos/intake.webm" controls width="640"></video>',
  },
  {
    category_id: 5,
    title: '衣物异常情况确认单',
    summary: '与顾客确认瑕疵与免责事项的标准表单。',
    document_type: 'FORM',
    files: [file('异常确认单.docx', 24_000)],
  },
  {
    category_id: 6,
    title: '奢侈品箱包翻新教程',
    summary: '油边修复、五金更换与整体补色。',
    document_type: 'ZIP',
    access_type: 'PAID',
    price: '128.00',
    files: [file('翻新教程.zip', 3_000_000), file('色卡.zip', 200_000, { attachment_type: 'OTHER' })],
  },
  ...['门店消防安全制度', '化学品存放规范', '客诉处理流程', '淡季营销指南', '干洗机日常保养', '店长排班方法'].map(
    (title): Material => ({ category_id: 5, title, summary: `${title}的要点与检查表。`, content: `<p>${title}</p>` }),
  ),
]
