export const UrlHelpers = {
  /** The base and the path with exactly one slash between them. */
  combine(base: string, path: string): string {
    if (base === '') return path === '' || path.startsWith('/') ? path : `/${path}`
    if (path === '') return base.endsWith('/') ? base : `${base}/`
    return `${withoutTrailingSlashes(base)}/${path.replace(/^\/+/, '')}`
  },
}

export function withoutTrailingSlashes(text: string): string {
  return text.replace(/\/+$/, '')
}
