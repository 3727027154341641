import { upload } from '../core/client'

/** Stores a picture and returns its address. A record has the picture only when it was saved with that address. */
export const uploadPicture = async (file: File) => (await upload<{ url: string }>('sys/image', { file })).url
