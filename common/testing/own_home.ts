import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll } from 'vitest'

/**
 * Whoever runs the tests may have a phone of their own in their home. No test gets there, nor the programs that it starts:
 * each file of tests has another home, which it shares with no other.
 */
const home = mkdtempSync(join(tmpdir(), 'lumo-home-'))
process.env['HOME'] = home
process.env['USERPROFILE'] = home
delete process.env['LUMO_HOME']
delete process.env['DEV_SERVER_HOME']

afterAll(() => rmSync(home, { recursive: true, force: true, maxRetries: 3 }))
