/** What the downloads as a whole are doing, and what keeps them from going on. Nothing can be downloaded yet. */
export const DownloadManagerStatus = () => null
