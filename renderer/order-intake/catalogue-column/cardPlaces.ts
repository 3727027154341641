const gap = 12
/** Under the picture: name, details, price. */
const wordsHeight = 86
/** A larger screen shows more garments, not larger pictures. */
const highestPicture = 104

/** Where the service cards are in a column of this width. The grey cards that stand for loading ones are there, too. */
export function cardPlaces(width: number) {
  const columns = width < 840 ? 4 : 5
  const cardWidth = (width - gap * (columns - 1)) / columns
  const cardHeight = Math.min(highestPicture, Math.round(cardWidth * 0.65)) + wordsHeight
  return {
    columns,
    rowHeight: cardHeight + gap,
    style: {
      gap: `${gap}px`,
      gridTemplateColumns: `repeat(${columns}, minmax(0, 1fr))`,
      gridAutoRows: `${cardHeight}px`,
    },
  }
}
