/** Dialogs, drawers and pictures that lie over the screen, the foremost last. Messages don't count. */
export const openLayers = () =>
  [...document.querySelectorAll<HTMLElement>('.el-overlay, .el-image-viewer__wrapper')]
    .filter(layer => layer.checkVisibility() && !layer.matches('[class*="-leave-active"]'))
    .sort((one, other) => Number(one.style.zIndex) - Number(other.style.zIndex))
