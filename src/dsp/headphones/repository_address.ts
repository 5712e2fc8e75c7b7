/** The address of a file of a repository, without names and passwords; none where the repository's own address is none. */
export function addressInRepository(repositoryUrl: string, path: string): URL | undefined {
  const url = URL.parse(repositoryUrl)
  if (!url) return undefined
  url.pathname = `${withoutTrailingSlashes(url.pathname)}/${path.replace(/^\/+/, '')}`
  url.hash = ''
  url.username = ''
  url.password = ''
  return url
}

export function withoutTrailingSlashes(text: string): string {
  let end = text.length
  while (text[end - 1] === '/') end--
  return text.slice(0, end)
}
