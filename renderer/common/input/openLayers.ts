/** Dialogs, drawers and pictures over the screen, the foremost last. A message isn't in the way. */
export const openLayers = () =>
  [...document.querySelectorAll<HTMLElement>('.el-overlay, .el-image-viewer__wrapper')]
    .filter(layer => layer.checkVisibility() && !layer.matches('[class*="-leave-active"]'))
    .sort((one, other) => Number(one.style.zIndex) - Number(other.style.zIndex))
