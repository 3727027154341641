/**
 * The build's settings as the environment names them.
 * @param {Record<string, string | undefined>} env
 * @returns {import('../renderer/core/settings').BuildSettings}
 */
export const settingsFrom = env => ({
  adminApiUrl: env.POS_ADMIN_API_URL ?? '',
  publicApiUrl: env.POS_PUBLIC_API_URL ?? '',
  imageHost: env.POS_IMAGE_HOST ?? '',
  requestTimeout: env.POS_REQUEST_TIMEOUT ?? '15000',
  mobilePagesUrl: env.POS_MOBILE_PAGES_URL ?? '',
  websiteUrl: env.POS_WEBSITE_URL ?? '',
})
