import { globSync, readFileSync } from 'node:fs'
import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { dirname, join, parse } from 'node:path'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { Plugin } from 'esbuild'
import { bundled } from '#toolkit/tree/bundled.ts'

const root = fileURLToPath(new URL('..', import.meta.url))
const addressOf = (path: string) => JSON.stringify(pathToFileURL(path))

/** In one file, modules still have the addresses of their sources: threads name what they send each other by them. */
const keepAddresses: Plugin = {
  name: 'keep addresses',
  setup({ onLoad }) {
    onLoad({ filter: /\.tsx?$/ }, async ({ path }) => {
      const source = await readFile(path, 'utf8')
      const contents = source
        .replaceAll('import.meta.url', () => addressOf(path))
        .replaceAll('import.meta.dirname', () => JSON.stringify(dirname(path)))
      return { contents, loader: path.endsWith('x') ? 'tsx' : 'ts' }
    })
  },
}

/** Those that a thread may first hear of by a message of another. */
const modulesOfMessages = () =>
  globSync('{common,platform,src,toolkit}/**/*.ts', { cwd: root, exclude: ['**/testing/**', '**/*.test.ts'] })
    .filter(path => readFileSync(join(root, path), 'utf8').includes('import.meta.url'))
    .sort()
    .map(path => `${addressOf(join(root, path))}: () => import('./${path}')`)

/**
 * Makes one file of a program and all of its modules, which starts in a third of the time, and gives its path. It is made
 * anew for each start, so it always has the present sources. The program's other threads load those.
 */
export async function oneFileOf(program: string): Promise<string> {
  const file = join(root, 'node_modules/.cache/programs', `${parse(program).name}.mjs`)
  const outputFiles = await bundled({
    stdin: {
      contents: `
        import { setOwnModules } from '#platform/threads/modules.ts'
        setOwnModules({ ${modulesOfMessages().join(', ')} })
        await import('./${program}')`,
      sourcefile: 'one_file',
      resolveDir: root,
    },
    outfile: file,
    format: 'esm',
    platform: 'node',
    packages: 'external',
    jsx: 'automatic',
    // Records travel between threads by the names of their classes.
    keepNames: true,
    sourcemap: 'linked',
    sourcesContent: false,
    plugins: [keepAddresses],
    logLevel: 'silent',
  })
  await mkdir(dirname(file), { recursive: true })
  // Another start may be reading them.
  for (const { path, contents } of outputFiles) {
    const draft = `${path}.${process.pid}`
    await writeFile(draft, contents)
    await rename(draft, path)
  }
  return file
}
