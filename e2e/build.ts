import { build } from '../dev/build.mjs'
import { prepareChromium } from '../dev/prepare.mjs'

/** Flows run the built program, so it is built first. */
export async function setup() {
  await prepareChromium()
  await build()
}
