/** What a genre or a mood is called: by its path when it came without a name, and none when that says nothing either. */
export function chipPageTitle(name: string | undefined, path: string): string | undefined {
  const given = name?.trim()
  if (given) return given
  const words = path
    .split('/')
    .map(part => part.trim())
    .findLast(part => part !== '')
    ?.split(/[_\-\s]+/)
    .filter(word => word !== '')
  return words?.map(word => word.charAt(0).toUpperCase() + word.slice(1).toLowerCase()).join(' ') || undefined
}
