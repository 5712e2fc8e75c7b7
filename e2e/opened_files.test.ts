import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { phone } from '#platform/phone.ts'
import { startPhoneScreen } from '#src/app/phone/phone_screen.ts'
import { launchBrowser } from './browser.ts'

test('a file that is opened is saved by the browser, and runs nothing in the page', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'lumo-'))
  const path = join(folder, 'booklet.html')
  writeFileSync(path, '<script>alert(1)</script>')
  const screen = await startPhoneScreen({ title: 'Phone', port: 0 })
  const browser = await launchBrowser()
  try {
    const page = await browser.newPage()
    await page.goto(screen.address)
    await expect.poll(() => screen.tree.isConnected.value).toBe(true)
    const saved = page.waitForEvent('download')
    await phone.fileOpener.open(path)
    const download = await saved
    expect(download.suggestedFilename()).toBe('booklet.html')
    expect(readFileSync(await download.path(), 'utf8')).toBe('<script>alert(1)</script>')
    expect(page.url()).toBe(screen.address)
  } finally {
    await browser.close()
    await screen.close()
    rmSync(folder, { recursive: true })
  }
})
