import { helloRoutes } from './hello.ts'

/** Every answer of a music server; each list stands in the file of its topic. */
export const musicServerRoutes = [...helloRoutes]
