import { albums } from '#dev_server/library/albums.ts'

// The server of `large_library.ts`, whose library has two albums more: a book of 12 chapters, and one of 400.
for (const count of [12, 400]) {
  const chapters = Array.from({ length: count }, (_, index) => `Chapter ${index + 1}`)
  albums.push({
    key: `book-${count}`,
    artists: ['halden-winter'],
    title: `Book of ${count} chapters`,
    date: '20240301',
    genres: ['Folk'],
    label: 'Polar Lane',
    discs: [{ tracks: chapters.join(' · ') }],
  })
}
await import('./large_library.ts')
