import { build } from '../dev/build.mjs'

/** Flows run what is built, so that has to be up to date. */
export const setup = build
