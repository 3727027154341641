import { saveFile } from '../../common/files/saveFile'
import openingImage from '../opening.svg?inline'

export const posterWords = { title: '邀请同行，一起提升', text: '专业洗护门店数字化经营' }

const load = (address: string) =>
  new Promise<HTMLImageElement>((resolve, reject) => {
    const image = new Image()
    image.onload = () => resolve(image)
    image.onerror = () => reject(new Error('海报图片加载失败'))
    image.src = address
  })

/**
 * Draws the poster and saves it as a picture. All parts come from `data:` addresses: with others the browser wouldn't
 * let the canvas be read.
 */
export async function savePoster(code: string, qr: string): Promise<void> {
  const [cover, qrCode] = await Promise.all([load(openingImage), load(qr)])
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { width: 1000, height: 860 })
  const paper = canvas.getContext('2d')
  if (!paper) throw new Error('海报生成失败')
  paper.drawImage(cover, 0, 0, 1000, 600)
  paper.fillStyle = '#102b54'
  paper.fillRect(0, 600, 1000, 260)
  paper.drawImage(qrCode, 760, 630, 200, 200)
  const write = (text: string, y: number, font: string) => {
    paper.font = `${font} ${getComputedStyle(document.body).fontFamily}`
    paper.fillText(text, 50, y, 680)
  }
  paper.fillStyle = '#ffffff'
  write(posterWords.title, 690, 'bold 50px')
  write(posterWords.text, 745, '28px')
  write(`推广码 ${code}`, 810, '32px')
  saveFile(`推广海报-${code}.png`, canvas.toDataURL('image/png'))
}
