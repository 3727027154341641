import { type Fields, listOf, numberValue, recordOf, textValue } from './visualPage'

/** How wide the phone shows a poster, in pixels. */
const shownWidth = 351

/** Styles for a poster and its lines of text. The design's lengths are in units of its own. */
export function posterOf(value: unknown, picture: (path: unknown) => string) {
  const design = recordOf(value)
  const width = Math.max(1, numberValue(design.width, 750))
  const height = Math.max(1, numberValue(design.height, 420))
  return {
    style: {
      aspectRatio: `${width} / ${height}`,
      backgroundColor: textValue(design.background_color, '#fff'),
      backgroundImage: design.background_url ? picture(design.background_url) : 'none',
      backgroundSize: design.canvas_mode === 'detail' ? '100% auto' : 'cover',
      backgroundPosition: design.canvas_mode === 'detail' ? 'top' : 'center',
    },
    layers: listOf(design.layers).map((layer, at) => layerOf(recordOf(layer), { width, height, at })),
  }
}

function layerOf(layer: Fields, { width, height, at }: { width: number; height: number; at: number }) {
  const scale = shownWidth / width
  const effect = recordOf(layer.text_effect)
  const outline = recordOf(effect.outer_stroke)
  const hasOutline = !!outline.enabled && numberValue(outline.width, 0) > 0
  const shadow = shadowOf(recordOf(effect.shadow), scale)
  const stroke = layer.stroke ? numberValue(layer.stroke_width, 0) * scale : 0
  return {
    key: String(layer.id ?? at),
    text: layer.text,
    box: {
      left: `${(numberValue(layer.left, 0) / width) * 100}%`,
      top: `${(numberValue(layer.top, 0) / height) * 100}%`,
      width: `${(numberValue(layer.width, 300) / width) * 100}%`,
      transform: `rotate(${numberValue(layer.angle, 0)}deg) scale(${numberValue(layer.scale_x, 1)}, ${numberValue(layer.scale_y, 1)})`,
      fontFamily: String(layer.font_code ?? '').includes('SERIF') ? 'SimSun, "Noto Serif CJK SC", serif' : 'inherit',
      fontSize: `${Math.max(8, numberValue(layer.font_size, 48) * scale)}px`,
      fontWeight: numberValue(layer.font_weight, 700),
      lineHeight: numberValue(layer.line_height, 1.15),
      letterSpacing: `${numberValue(effect.char_spacing, 0) / 1000}em`,
      textAlign: textValue(layer.text_align, 'left') as 'left',
      color: textValue(layer.fill, '#333'),
    },
    /** A copy of the text with a thick outline. It lies behind the text, so only its rim is seen. */
    outline: hasOutline && {
      WebkitTextStroke: `${Math.max(0.5, numberValue(outline.width, 0) * scale)}px ${textValue(outline.color, '#fff')}`,
      textShadow: shadow,
    },
    front: {
      WebkitTextStroke: stroke > 0 ? `${stroke}px ${String(layer.stroke)}` : '0',
      textShadow: hasOutline ? 'none' : shadow,
    },
  }
}

function shadowOf({ enabled, offset_x, offset_y, blur, color }: Fields, scale: number): string {
  if (!enabled) return 'none'
  const lengths = [offset_x, offset_y, blur].map(length => `${numberValue(length, 0) * scale}px`)
  return `${lengths.join(' ')} ${textValue(color, '#000')}`
}
