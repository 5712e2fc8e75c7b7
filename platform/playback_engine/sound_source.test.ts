/*
 * Opens sounds from a local server that misbehaves in a chosen way, and checks that the bytes
 * which come out are still right. A test sets answer, opens an address through open, and reads it
 * with readAll, or piece by piece with tuneIn where a station has no end. Handlers mostly count
 * their calls, so that the first can be cut, the next fail and a later one succeed. Where long
 * waits matter, the program's clock runs 20 times as fast, while the server's own setTimeout stays
 * real: 1000 ms there are 20 seconds to the program.
 */
import { createCipheriv } from 'node:crypto'
import { once } from 'node:events'
import { mkdtempSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { createServer, type RequestListener, type Server } from 'node:http'
import { type AddressInfo, createServer as createStation } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { buffer } from 'node:stream/consumers'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { delay, realClock, replaceClock } from '#common/clock.ts'
import { createOrdinaryHttpClient, setHttpOverrides } from '../http/http_client.ts'
import { EngineHttp } from './engine_http.ts'
import type { PlayRecord } from './engine_library.ts'
import { withoutTitles } from './icy.ts'
import type { SoundBytes } from './sound_bytes.ts'
import { SoundSources } from './sound_source.ts'
import { StreamCache } from './stream_cache.ts'

let folder: string
let server: Server
let answer: RequestListener
let address: string
let sources: SoundSources
let opened: SoundBytes[]
const http = new EngineHttp()

beforeEach(async () => {
  folder = mkdtempSync(join(tmpdir(), 'lumo-sound-'))
  // The handler is looked up at each call, so a test can set it after the server has started, and
  // change it in the middle.
  server = createServer((request, response) => answer(request, response)).listen(0, '127.0.0.1')
  await once(server, 'listening')
  address = `http://127.0.0.1:${(server.address() as AddressInfo).port}/`
  sources = new SoundSources(http, new StreamCache(folder))
  opened = []
})
afterEach(() => {
  replaceClock(undefined)
  for (const bytes of opened) bytes.release()
  // Some handlers leave their response open for good. Closing the server alone would let those
  // connections live on.
  server.closeAllConnections()
  server.close()
  rmSync(folder, { recursive: true, force: true })
})

async function open(mediaUrl: string, more: Partial<PlayRecord> = {}): Promise<SoundBytes> {
  const record = { mediaUrl, trackId: '', signalPath: '', contentSource: '', ...more } as PlayRecord
  const { bytes } = await sources.open(record, new AbortController().signal, () => {})
  // Kept for afterEach, which releases it before the cache's folder is removed, also when the test
  // fails.
  opened.push(bytes)
  return bytes
}

/** As a player reads that takes what it gets and asks for more. */
async function readAll(bytes: SoundBytes): Promise<string> {
  let text = ''
  for (;;) {
    // The length of the text serves as the next place in bytes, which holds only while the
    // contents are plain ASCII. A 416 says that nothing lies behind that place.
    const part = await bytes.answer(`bytes=${text.length}-`)
    if (part.status === 416) return text
    text += await part.text()
  }
}

test('a file is heard on when another one has taken its place, and when it was removed', async () => {
  const path = join(folder, 'sound')
  writeFileSync(path, '0123456789')
  const bytes = await open(path)
  writeFileSync(`${path} anew`, 'another')
  // The rename gives the path another content at once. A reading that opened the path anew would
  // get "another" instead of the ten digits.
  renameSync(`${path} anew`, path)
  expect(await readAll(bytes)).toBe('0123456789')
  rmSync(path)
  expect(await readAll(bytes)).toBe('0123456789')
})

test('a download that is cut goes on where it was, and far places are fetched ahead of it', async () => {
  // These are 4,000,000 bytes in which byte n is the digit n % 10, so that each piece shows
  // whether it fits its place: 3999990 to 3999994 read 01234.
  const whole = Buffer.from(
    Array.from({ length: 400_000 }, (_, index) => `${index % 10}`)
      .join('')
      .repeat(10),
  )
  const asked: string[] = []
  answer = ({ headers: { range = '' } }, response) => {
    asked.push(range)
    // The first call is for the whole and the second for the far place. The third, fourth and
    // fifth are cut before they answer, and the sixth gets through.
    const isInTunnel = asked.length > 2 && asked.length < 6
    if (isInTunnel) return void response.destroy()
    const start = Number(/\d+/.exec(range)?.[0] ?? 0)
    response.writeHead(range ? 206 : 200, {
      'accept-ranges': 'bytes',
      'content-length': whole.length - start,
    })
    // Without a range, only 10,000 bytes come before the line is cut, though the content-length
    // has promised all of them.
    if (range) response.end(whole.subarray(start))
    else response.write(whole.subarray(0, 10_000), () => setTimeout(() => response.destroy(), 300))
  }
  const bytes = await open(`${address}sound`)
  const far = await bytes.answer('bytes=3999990-3999994')
  expect([far.headers.get('content-range'), await far.text()]).toEqual([
    'bytes 3999990-3999994/4000000',
    '01234',
  ])
  expect((await readAll(bytes)) === whole.toString()).toBe(true)
  // The set folds repeated tries into one. The download goes on from 9999, not 10,000, so the last
  // byte that had come is asked for once more.
  expect([...new Set(asked)]).toEqual(['', 'bytes=3999990-', 'bytes=9999-'])
})

test.each([
  ['goes on from any place', { 'accept-ranges': 'bytes' }],
  ['begins anew each time', {}],
])(
  'a track goes on at the server’s address outside when the phone leaves home; the server %s',
  async (_, headers) => {
    const whole = '0123456789'.repeat(50_000)
    const away = createServer(({ url, headers: { range } }, response) => {
      // A match is an array of one text, which Number turns into its number. No match is null and
      // gives 0, the beginning.
      const start = 'accept-ranges' in headers ? Number(/\d+/.exec(range ?? '')) : 0
      if (url === '/track') response.writeHead(start > 0 ? 206 : 200, headers).end(whole.slice(start))
    }).listen(0, '127.0.0.1')
    await once(away, 'listening')
    const outside = `http://127.0.0.1:${(away.address() as AddressInfo).port}/`
    // The network at home is lost without a word.
    answer = (_, response) =>
      response
        .writeHead(200, headers)
        .write(whole.slice(0, 100_000), () => http.setSchemeExpansion('api', outside))
    // At first, "api" stands for the address at home, with which the track's begins. After 100,000
    // of the 500,000 bytes, the handler above makes it stand for the one outside. The server at
    // home sends no more and doesn't hang up either, so the rest has to come from there.
    http.setSchemeExpansion('api', address)
    expect((await readAll(await open(`${address}track`))) === whole).toBe(true)
    away.closeAllConnections()
    away.close()
  },
)

test.each(['answers', 'has the first of it'])(
  'a server that converts a sound may take its time until it %s',
  async when => {
    replaceClock({
      ...realClock,
      after: (milliseconds, action) => realClock.after(milliseconds / 20, action),
    })
    let asked = 0
    answer = (_, response) => {
      asked++
      // This sends the head at once, so that the wait is for the first byte of the body. In the
      // other case, the head itself is late.
      if (when !== 'answers') response.flushHeaders()
      setTimeout(() => response.end('converted'), 1000)
    }
    // One call proves that the wait of 20 seconds, by the program's clock, was sat out. A second
    // call would have the server begin its work again.
    expect([await readAll(await open(`${address}sound`)), asked]).toEqual(['converted', 1])
  },
)

test('over a slow line, a server that converts a sound is called once', async () => {
  replaceClock({ ...realClock, after: (milliseconds, action) => realClock.after(milliseconds / 20, action) })
  const client = createOrdinaryHttpClient()
  const { open: connect } = client
  // Each connection is held back before it is made. The method was taken off its client, so apply
  // has to hand the client back to it.
  client.open = (...call) => delay(2500).then(() => connect.apply(client, call))
  setHttpOverrides({ createHttpClient: () => client })
  // The override stands only while this EngineHttp is made and is taken back before a sound is
  // opened, so the slow client doesn't reach later tests.
  sources = new SoundSources(new EngineHttp(), new StreamCache(folder))
  setHttpOverrides(undefined)
  let asked = 0
  answer = (_, response) => {
    asked++
    setTimeout(() => response.end('converted'), 500)
  }
  expect([await readAll(await open(`${address}sound`)), asked]).toEqual(['converted', 1])
})

test('a line that stands still for some seconds is no reason to ask anew: the address may have run out', async () => {
  replaceClock({ ...realClock, after: (milliseconds, action) => realClock.after(milliseconds / 20, action) })
  let asked = 0
  answer = (_, response) => {
    // An address that has run out is played by refusing every call but the first. Whoever asks
    // anew during the pause loses the rest.
    if (++asked > 1) return response.writeHead(403).end()
    response.writeHead(200, { 'accept-ranges': 'bytes', 'content-length': 10 })
    // The pause of 350 ms is one of 7 seconds by the program's clock.
    response.write('01234', () => setTimeout(() => response.end('56789'), 350))
  }
  expect(await readAll(await open(`${address}sound`))).toBe('0123456789')
})

test('what a hotel answers in place of the rest is no end of the music', async () => {
  replaceClock({ ...realClock, after: (milliseconds, action) => realClock.after(milliseconds / 20, action) })
  let asked = 0
  answer = (_, response) => {
    // The server knows no ranges, so each call should begin with the ten digits already heard. The
    // second brings a page of another text, the third ends after five bytes, and only the fourth
    // repeats the ten and adds "abc".
    const text = ++asked === 2 ? '<!doctype html>Sign in' : '0123456789abc'
    if (asked === 1) response.write('0123456789', () => setTimeout(() => response.destroy(), 100))
    else response.end(asked === 3 ? 'short' : text)
  }
  expect([await readAll(await open(`${address}sound`)), asked]).toEqual(['0123456789abc', 4])
})

test('a track without a length is whole that is cut behind its last byte', async () => {
  answer = ({ headers: { range } }, response) => {
    const start = Number(/\d+/.exec(range ?? '')?.[0] ?? 0)
    // There is no byte 10, so a call from there is refused, while one from 9 gets the last byte
    // again and ends in good order. As no length was told, only such a call can show that the ten
    // bytes were all.
    if (start === 10) return response.writeHead(416).end()
    response.writeHead(range ? 206 : 200, { 'accept-ranges': 'bytes' })
    if (range) response.end('0123456789'.slice(start))
    else response.write('0123456789', () => setTimeout(() => response.destroy(), 100))
  }
  expect(await readAll(await open(`${address}sound`))).toBe('0123456789')
})

test('after a tunnel, a server that knows no ranges gives everything again, and one that refuses isn’t asked any more', async () => {
  let asked = 0
  answer = ({ url }, response) => {
    // The first call gives five of ten bytes and is cut, the second is the tunnel, and what the
    // third gets decides.
    if (++asked === 2) return void response.destroy()
    if (url === '/gone' && asked > 2) return response.writeHead(410).end()
    // The changed track begins with the same ten digits, and only its length, 11 in place of 10,
    // tells that it is another one.
    const text = url === '/changed' && asked > 2 ? '0123456789!' : '0123456789'
    response.writeHead(200, { 'content-length': text.length })
    if (asked > 2) return response.end(text)
    response.write('01234', () => setTimeout(() => response.destroy(), 100))
  }
  expect(await readAll(await open(`${address}sound`))).toBe('0123456789')
  for (const path of ['gone', 'changed']) {
    asked = 0
    await expect(readAll(await open(address + path))).rejects.toThrow()
    // After the third answer nobody asks again: neither a 410 nor a changed length gets better by
    // trying.
    expect(asked).toBe(3)
  }
})

test('a playlist is one sound: its head once, ranges, locked segments, and what comes later or after a tunnel', async () => {
  const secret = Buffer.alloc(16, 7)
  const locked = (text: string, sequence: number) => {
    // A playlist that names no IV means the segment's sequence number, as 16 bytes with the
    // highest first. Here only the last byte is set, which is enough up to 255.
    const iv = Buffer.alloc(16)
    iv[15] = sequence
    const cipher = createCipheriv('aes-128-cbc', secret, iv)
    return Buffer.concat([cipher.update(text), cipher.final()])
  }
  let readings = 0
  let tries = 0
  // A range without an offset begins where the one before it ended: 2@1 is "bc" of "abcdef", and
  // the next 2 are "de". The first list has no end mark, so it is read again and the second one
  // follows.
  const lists = [
    ['#EXTINF:1,', '#EXT-X-BYTERANGE:2@1', 'ranges', '#EXTINF:1,', '#EXT-X-BYTERANGE:2', 'ranges'],
    ['#EXT-X-KEY:METHOD=AES-128,URI="key"', '#EXTINF:1,', 'locked', '#EXT-X-ENDLIST'],
  ]
  answer = ({ url = '', headers }, response) => {
    expect(headers.host).toBeDefined()
    if (url === '/list.m3u8') {
      const isFirst = readings++ === 0
      const head = ['#EXTM3U', '#EXT-X-TARGETDURATION:0', '#EXT-X-MAP:URI="/head"']
      // The two ranges were numbers 0 and 1, so the locked segment is number 2, the same number
      // that it was locked with below.
      const body = isFirst ? lists[0]! : ['#EXT-X-MEDIA-SEQUENCE:2', ...lists[1]!]
      return response.end([...head, ...body].join('\n'))
    }
    // A call over a kept connection is tried twice.
    const isInTunnel = url === '/locked' && ++tries < 3
    if (isInTunnel) return void response.destroy()
    const contents: Record<string, string | Buffer> = {
      '/head': 'HEAD',
      '/ranges': 'abcdef',
      '/key': secret,
      // Behind a tag that tells its time, in two bytes.
      '/locked': locked('ID3\x04\0\0\0\0\0\x02..OPEN', 2),
    }
    response.end(contents[url])
  }
  // Both lists name the head, yet it comes once. The server sends "abcdef" whole each time, so the
  // ranges are cut out here, and the tag of 10 + 2 bytes before "OPEN" is dropped.
  expect(await readAll(await open(`${address}list.m3u8`))).toBe('HEADbcdeOPEN')
})

test('a late place of a long track in segments is heard before the earlier ones have come', async () => {
  answer = ({ url }, response) => {
    const isOnItsWay = url === '/1'
    // Each segment's content is its own path, which makes the order readable. The call for /1
    // stays open, so a reading from the beginning can't get past it.
    if (!isOnItsWay) response.end(url)
  }
  const segments = [0, 1, 2, 3, 4].flatMap(number => ['#EXTINF:10.0,', address + number])
  const list = ['#EXTM3U', `#EXT-X-MAP:URI="${address}head"`, ...segments, '#EXT-X-ENDLIST'].join('\n')
  const bytes = await open(`hls:${list}`)
  await bytes.answer()
  const { begin, bytes: rest } = bytes.later!(35)!
  // Second 35 lies in the segment from 30 to 40, so the sound begins at 30. It needs the head in
  // front, and does without /1 and /2.
  expect([begin, await (await rest.answer()).text()]).toEqual([30, '/head/3/4'])
  // Second 5 lies in the very first segment, and no separate reading is offered for it.
  expect(bytes.later!(5)).toBeUndefined()
})

test('what was fetched ahead goes on with what has come meanwhile, as in a tunnel', async () => {
  // It does nothing until /1 is asked for, and from then on lets that segment come.
  let goOn = () => {}
  answer = ({ url }, response) => {
    if (url === '/1') goOn = () => response.end(url)
    else response.end(url)
  }
  const segments = [0, 1, 2, 3, 4, 5].flatMap(number => ['#EXTINF:10.0,', address + number])
  const bytes = await open(`hls:${['#EXTM3U', ...segments, '#EXT-X-ENDLIST'].join('\n')}`)
  await bytes.answer()
  const reader = (await bytes.later!(35)!.bytes.answer()).body!.getReader()
  const heard = [(await reader.read()).value!]
  goOn()
  // The reading from the beginning was held at /1 and has to come through before the server fails.
  // What follows /3 can then be taken from what it has brought.
  await expect.poll(() => bytes.part).toBe(1)
  answer = (_, response) => void response.destroy()
  for (let step = await reader.read(); !step.done; step = await reader.read()) heard.push(step.value)
  expect(Buffer.concat(heard).toString()).toBe('/3/4/5')
})

test('in ranges of one file without a map, no place can be heard without the first range, which has the head', async () => {
  answer = ({ headers: { range } }, response) => {
    // Just the first range is answered. It holds the head, without which the range for second 35,
    // bytes 30 to 39, can't be decoded.
    if (range === 'bytes=0-9') response.writeHead(206).end('head, 1234')
  }
  const ranges = [0, 10, 20, 30].flatMap(at => [
    '#EXTINF:10.0,',
    `#EXT-X-BYTERANGE:10@${at}`,
    `${address}opus`,
  ])
  const bytes = await open(`hls:${['#EXTM3U', ...ranges, '#EXT-X-ENDLIST'].join('\n')}`)
  expect(bytes.later!(35)).toBeUndefined()
})

/** Reads what a station sends, piece by piece. */
async function tuneIn(path: string): Promise<() => Promise<string>> {
  const station = await open(address + path, { isRadioStream: true })
  const reader = (await station.answer()).body!.getReader()
  // Each call gives the next chunk as it arrives. At the end there is no value, which gives an
  // empty text.
  return async () => Buffer.from((await reader.read()).value ?? '').toString()
}

test('a station is found by a plain list, unless that leads nowhere', async () => {
  answer = ({ url }, response) => {
    if (url === '/live') return response.write('sound')
    // The first list leads to the station. Any other one names itself, so that following it would
    // go round in a circle.
    const next = url === '/listen.m3u' ? '/live' : url
    response.end(`#EXTM3U\n#EXTINF:-1,Fjord Radio\n${next}\n`)
  }
  expect(await (await tuneIn('listen.m3u'))()).toBe('sound')
  await expect(tuneIn('circle.m3u')).rejects.toThrow('The list leads to no station')
})

test.each(['4.5', '4, 4'])('a station that says “%s” of where its titles stand is heard', async interval => {
  answer = (_, response) => {
    response.writeHead(200, { 'icy-metaint': interval })
    // With titles every 4 bytes, the \0 behind "soun" is the length of an empty title and has to
    // go. Both odd headers must thus be read as 4, or it would stay in the sound.
    response.end('soun\0d')
  }
  const station = await open(address, { isRadioStream: true })
  expect(await (await station.answer()).text()).toBe('sound')
})

test('a station is heard on after a tunnel', async () => {
  let tuned = 0
  answer = (_, response) => {
    // The second call fails at once, and the third gets a head but no sound before it is cut.
    // Neither may end the station, so the second answer waits for the fourth call.
    if (++tuned === 2) return void response.destroy()
    response.writeHead(200, { 'content-type': 'audio/mpeg' })
    // At its end, there is a way for a moment.
    if (tuned === 3) response.flushHeaders()
    else response.write(`music ${tuned}`)
    setTimeout(() => response.destroy(), 100)
  }
  const bytes = await open(`${address}live`, { isRadioStream: true })
  expect([await (await bytes.answer()).text(), await (await bytes.answer()).text()]).toEqual([
    'music 1',
    'music 4',
  ])
})

test('a station is heard on that hangs up in good order, and is unknown until its studio is there again', async () => {
  let tuned = 0
  answer = (_, response) => {
    // The second call gets a 404 and the third a web page with status 200. Both are passed over,
    // and the page's text mustn't be given out as sound.
    if (++tuned === 3) response.end('<html>Sign in to the network of this hotel')
    else response.writeHead(tuned === 2 ? 404 : 200).end(`music ${tuned}`)
  }
  const bytes = await open(`${address}live`, { isRadioStream: true })
  expect([await (await bytes.answer()).text(), await (await bytes.answer()).text()]).toEqual([
    'music 1',
    'music 4',
  ])
})

test('a recorded show that comes as if it were a station ends after it', async () => {
  const show = Buffer.from(Array.from({ length: 100_000 }, (_, index) => index % 251))
  answer = (_, response) => void response.writeHead(200).end(show)
  const bytes = await open(`${address}show`, { isRadioStream: true })
  expect((await (await bytes.answer()).bytes()).length).toBe(show.length)
  // The server sends the same 100,000 bytes to each call, so listening on would repeat the show.
  // This answer is empty instead, and the next one is a 416.
  expect((await (await bytes.answer()).bytes()).length).toBe(0)
  expect((await bytes.answer()).status).toBe(416)
})

test('a station is heard on whose list stops in the middle after a tunnel', async () => {
  replaceClock({ ...realClock, after: (milliseconds, action) => realClock.after(milliseconds / 20, action) })
  let lists = 0
  answer = ({ url }, response) => {
    if (url !== '/live.m3u')
      return response.write(`music ${lists}`, () => setTimeout(() => response.destroy(), 100))
    // The second list sends its first line and then neither goes on nor ends. It has to be given
    // up after a while, so that the third can lead back to the station.
    if (++lists === 2) response.write('#EXTM3U\n')
    else response.end('/live')
  }
  const bytes = await open(`${address}live.m3u`, { isRadioStream: true })
  expect([await (await bytes.answer()).text(), await (await bytes.answer()).text()]).toEqual([
    'music 1',
    'music 3',
  ])
})

test('after a tunnel, a station in pieces goes on with those that it still has', async () => {
  let asked = 0
  answer = ({ url = '' }, response) => {
    if (url === '/live.m3u8') {
      // Once /b has been asked for, the list begins with number 2. Piece b was number 1 and is no
      // longer in it, so c is the next to be had.
      const [first, piece] = asked > 0 ? [2, 'c'] : [0, 'a\nb']
      return response.end(`#EXT-X-TARGETDURATION:0\n#EXT-X-MEDIA-SEQUENCE:${first}\n${piece}`)
    }
    if (url !== '/b') return response.end(url)
    // Two calls for /b are cut as in a tunnel, and later ones find it gone. It is left out, and
    // the station doesn't end with it.
    if (++asked > 2) response.writeHead(404).end()
    else response.destroy()
  }
  const hear = await tuneIn('live.m3u8')
  expect([await hear(), await hear()]).toEqual(['/a', '/c'])
})

test('a station that answers in the old way, with ICY in place of HTTP, is heard', async () => {
  // Node's HTTP server can only begin its answers with HTTP, so a bare socket writes this one.
  const station = createStation(socket => {
    // Without a listener, an error of the socket, as when the other side hangs up, would be thrown
    // and fail the run.
    socket.on('error', () => {})
    socket.once('data', () => socket.end('ICY 200 OK\r\ncontent-type: audio/mpeg\r\n\r\nsound'))
  }).listen(0, '127.0.0.1')
  await once(station, 'listening')
  const { port } = station.address() as AddressInfo
  const bytes = await open(`http://127.0.0.1:${port}/`, { isRadioStream: true })
  expect(await (await bytes.answer()).text()).toBe('sound')
  station.close()
})

test('a station that counts its segments anew is heard on, and isn’t asked all the time', async () => {
  let readings = 0
  const lists = [
    [5000, 'a', 'b'],
    // From a server that is behind.
    [4999, 'z', 'a'],
    [0, 'c', 'd'],
  ]
  answer = ({ url = '' }, response) => {
    if (url !== '/live.m3u8') return response.end(url)
    // The list from 4999 is one behind and has nothing new, as a is 5000 again. The one from 0 is
    // so far back that it must be a new count, so c and d are heard though their numbers are
    // lower. Further readings repeat the last list.
    const [first, ...segments] = lists[Math.min(readings++, 2)]!
    response.end(['#EXT-X-TARGETDURATION:0', `#EXT-X-MEDIA-SEQUENCE:${first}`, ...segments].join('\n'))
  }
  const began = performance.now()
  const hear = await tuneIn('live.m3u8')
  expect([await hear(), await hear(), await hear(), await hear()]).toEqual(['/a', '/b', '/c', '/d'])
  // A target duration of 0 asks for no pause between the readings. The three that are needed still
  // take their time, here by the real clock.
  expect(performance.now() - began).toBeGreaterThan(900)
})

test.each(['utf8', 'latin1'] as const)(
  'the titles of a radio station in %s are told apart from its sound',
  async coding => {
    const title = Buffer.alloc(33)
    // The first byte counts blocks of 16, so 2 means 32 bytes of title behind it, 33 in all. What
    // the text doesn't fill stays zero.
    title[0] = 2
    title.write("StreamTitle='Café, Fjord';", 1, coding)
    const sent = Buffer.concat([
      Buffer.from('12345'),
      title,
      Buffer.from('67890'),
      Buffer.alloc(1),
      Buffer.from('ab'),
    ])
    // The stream has 46 bytes. Pieces of 1 and 7 split the title, and in UTF-8 pieces of 1 split
    // even its é, while 100 brings everything at once. The single zero behind "67890" is an empty
    // title and isn't reported.
    for (const size of [1, 7, 100]) {
      const titles: string[] = []
      const chunks = async function* () {
        for (let at = 0; at < sent.length; at += size) yield sent.subarray(at, at + size)
      }
      const sound = await buffer(withoutTitles(chunks(), 5, heard => titles.push(heard)))
      expect([sound.toString(), titles]).toEqual(['1234567890ab', ['Café, Fjord']])
    }
  },
)
