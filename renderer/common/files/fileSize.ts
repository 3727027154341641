/** 1.0 MB, or whole kibibytes below that. */
export const fileSize = (bytes = 0) =>
  bytes >= 2 ** 20 ? `${(bytes / 2 ** 20).toFixed(1)} MB` : `${Math.max(1, Math.ceil(bytes / 1024))} KB`
