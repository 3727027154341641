import { upload } from '../core/client'

/** Answers with the address under which the picture is kept; a record has it only once that was saved. */
export const uploadPicture = async (file: File) => (await upload<{ url: string }>('sys/image', { file })).url
