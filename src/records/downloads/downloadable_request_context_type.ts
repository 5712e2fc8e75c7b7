import * as z from 'zod'

/** Whether the user asked for it, or smart downloads chose it. */
export const DownloadableRequestContextType = z.enum(['manual', 'smart'])
export type DownloadableRequestContextType = z.infer<typeof DownloadableRequestContextType>

/** What is stored or sent without a context, or with one that nobody knows, was the user's wish. */
export const requestContextTypeOf = (text: string | undefined): DownloadableRequestContextType =>
  DownloadableRequestContextType.catch('manual').parse(text)
