import { build } from '../dev/build.mjs'

/** Flows run the built program, so it is built first. */
export const setup = build
