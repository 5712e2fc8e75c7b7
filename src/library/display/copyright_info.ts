import { clock } from '#common/clock.ts'

/** A notice that the application must carry. */
export interface PackageCopyright {
  /**
   * Must be unique across the whole list. For an npm package it is the package's name, though
   * capitals may differ: "React" covers "react", as the test compares in lower case.
   */
  readonly name: string
  /**
   * Shown as it stands, with the licence included where there is one to name. Among the libraries
   * it also serves as the key of the group, so changing it there changes it for the whole group.
   */
  readonly notice: string
}

/**
 * These keep the order in which they are written, ahead of the sorted libraries. A package listed
 * here must not be listed among the libraries as well, or its name would stand twice.
 */
const servicesAndFormats: readonly PackageCopyright[] = [
  { name: 'MQA', notice: 'MQA and the Sound Wave Device are registered trade marks of MQA Limited.' },
  { name: 'libFLAC', notice: '© 2000-2009 Josh Coalson, © 2011-2025 Xiph.Org Foundation' },
  { name: 'libogg', notice: '© 2002 Xiph.Org Foundation' },
  { name: 'libvorbis', notice: '© 2002-2020 Xiph.Org Foundation' },
  {
    name: 'opus',
    notice:
      '© 2001-2023 Xiph.Org, Skype Limited, Octasic, Jean-Marc Valin, Timothy B. Terriberry, CSIRO, Gregory Maxwell, Mark Borgerding, Erik de Castro Lopo, Mozilla, Amazon',
  },
  { name: 'Apple Lossless Audio Codec', notice: '© 2011 Apple Inc. Apache License 2.0' },
  { name: 'React', notice: '© Meta Platforms, Inc. and affiliates. MIT License' },
  { name: 'Node.js', notice: '© Node.js contributors. MIT License' },
]

/** By the notice that they share. */
const libraries: Readonly<Record<string, readonly string[]>> = {
  '© Holepunch Inc. Apache License 2.0': [
    'b4a',
    'bare-addon-resolve',
    'bare-ansi-escapes',
    'bare-assert',
    'bare-events',
    'bare-host-parser',
    'bare-inspect',
    'bare-module-resolve',
    'bare-semver',
    'bare-stream',
    'bare-type',
    'events-universal',
    'require-addon',
    'text-decoder',
    'which-runtime',
  ],
  '© Vibrant contributors. MIT License': [
    '@vibrant/color',
    '@vibrant/generator',
    '@vibrant/generator-default',
    '@vibrant/image',
    '@vibrant/quantizer',
    '@vibrant/quantizer-mmcq',
    '@vibrant/types',
  ],
  '© Devon Govett. MIT License': [
    'brotli',
    'dfa',
    'fontkit',
    'linebreak',
    'restructure',
    'unicode-properties',
    'unicode-trie',
  ],
  '© Mathias Buus. MIT License': ['fast-fifo', 'streamx', 'teex'],
  '© Meta Platforms, Inc. and affiliates. MIT License': ['react-reconciler', 'scheduler'],
  '© 2013-2026 Frank Denis. ISC License': ['libsodium'],
  '© 2011-2015 tyPoland Lukasz Dziedzic. SIL Open Font License 1.1': ['Lato'],
  '© 2011 Einar Otto Stangvik, © 2013 Arnout Kazemier, © 2016 Luigi Pinca and contributors. MIT License': [
    'ws',
  ],
  '© 2014 John MacFarlane. BSD License': ['commonmark'],
  '© Felix Böhm. BSD License': ['entities'],
  '© 2015 Vitaly Puzrin and Alex Kocharin. MIT License': ['mdurl'],
  '© 2015 Bodymovin. MIT License': ['lottie-web'],
  '© 2015 Salesforce.com, Inc. BSD License': ['tough-cookie'],
  '© 2015-2018 Google, Inc., Netflix, Inc., Microsoft Corp. and contributors. Apache License 2.0': ['rxjs'],
  '© 2016 Mathias Buus and Emil Bay. MIT License': ['sodium-native'],
  '© 2017 Thomas Parisot, 2018 Rémi Berson. MIT License': ['tldts', 'tldts-core'],
  '© 2020 Evan Wallace. MIT License': ['esbuild'],
  '© 2020 @napi-rs/canvas contributors. MIT License': ['@napi-rs/canvas'],
  '© 2025 Colin McDonnell. MIT License': ['zod'],
  '© Arjun Barrett. MIT License': ['fflate'],
  '© Google LLC. Apache License 2.0': ['FlatBuffers'],
  '© Google LLC. BSD License': ['Skia'],
  '© Hiroki Osame. MIT License': ['tsx'],
  '© Matteo Collina and Undici contributors. MIT License': ['undici'],
  '© Microsoft Corporation. BSD Zero Clause License': ['tslib'],
  '© The Literata Project Authors. SIL Open Font License 1.1': ['Literata'],
  '© The Noto Project Authors. SIL Open Font License 1.1': ['Noto Sans'],
  '© The OpenSSL Project Authors. Apache License 2.0': ['OpenSSL'],
  '© Unicode, Inc. Unicode License': ['ICU'],
  '© Vanilagy and contributors. Mozilla Public License 2.0': ['Mediabunny'],
  '© the V8 project authors. BSD License': ['V8'],
  'In the public domain': ['SQLite'],
}

/**
 * The one way to the tables above, which stay private to the module.
 */
export const CopyrightInfo = {
  /** Of the services, formats and libraries that the application is built on. */
  copyrightInfo(): PackageCopyright[] {
    // Taken from the shared clock rather than from the system, so that a test can set the year. It
    // is read at each call, so an application that runs past New Year shows the new one the next
    // time.
    const year = new Date(clock.now()).getFullYear()
    // The order matters: the test looks for TiVo at index 2. A group such as "fast-fifo",
    // "streamx" and "teex" becomes three entries with the same notice. Sorting touches only the
    // array that flatMap has just made, and the fixed "en" keeps the order the same whatever the
    // language of the system; capitals don't come first, so "Lato" stands among the other names
    // with L.
    return [
      { name: 'TIDAL', notice: '© TIDAL. All rights reserved.' },
      { name: 'Qobuz', notice: '© Qobuz. All rights reserved.' },
      { name: 'TiVo', notice: `© ${year} TiVo Corporation` },
      ...servicesAndFormats,
      ...Object.entries(libraries)
        .flatMap(([notice, names]) => names.map(name => ({ name, notice })))
        .sort((a, b) => a.name.localeCompare(b.name, 'en')),
    ]
  },
}
