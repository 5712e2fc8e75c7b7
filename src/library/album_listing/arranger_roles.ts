/**
 * Builds the set of role names by which `writersOf` tells arrangers from composers. Roles that
 * don't fit one pattern are spelled out whole, while the instruments are bare names that get "
 * Arrangement" added. Splitting at commas leaves line breaks and indents inside wrapped names, so
 * each name is trimmed and its inner whitespace shrunk to one space: "Bass", a line break and
 * "Saxophone" become "Bass Saxophone Arrangement". A name with a comma of its own would be cut in
 * two, and a trailing comma would add a role without an instrument. Lookups are exact, capitals
 * included.
 */
const otherRoles = [
  'Arranger',
  'Associate Arranger',
  'Re-Arranger',
  'Remix Arranger',
  'Crumar Orchestration',
  'Electronic Orchestration',
  'Orchestration',
  'Original Orchestration',
  'Re-Orchestration',
  'Score Orchestration',
  'Song Orchestration',
  'Strings Orchestration',
  'Supervising Orchestrator',
  'Synthesizer Orchestration',
]
/** Each as "Piano Arrangement". */
const instruments = `
  Accordion, Acoustic Guitar, Alto (Tenor) Horn, Alto Saxophone, Alto Vocals, Background Vocals,
  Baglama, Bandoneón, Banjo, Baritone Saxophone, Bass, Bass Drum, Bass Flute, Bass Guitar, Bass
  Saxophone, Bass Synthesizer, Bass Viol, Bassoon, Bayan, Bell, Bouzouki, Bowed String Instrument,
  Brass, Castanets, Celesta, Cello, Celtic Harp, Chamberlin, Choir, Clarinet, Clavichord,
  Concertina, Congas, Cor Anglais, Cornet, Countertenor, Crumhorn, Cymbals, Dialogue, Double Bass,
  Double Reed, Drum, Drum Machine, Dulcimer, E-bow, Effects, Electric Bass Guitar, Electric Guitar,
  Electric Piano, Electric Upright Bass, Electric Viola, Electric Violin, Electronic, Electronic
  Drums, Electronic Instruments, Electronic Organ, Ensemble, Erhu, Euphonium, Fiddle, Fife,
  Flugelhorn, Flute, Fortepiano, French Horn, Gamelan, Glass Harmonica, Glockenspiel, Grand Piano,
  Guitar, Guitaret, Guqin, Guzheng, Hammond Organ, Handbells, Harmonic, Harmonica, Harmonium, Harp,
  Harpsichord, Horn, Hurdy-gurdy, Instrument, Kantele, Keyboard, Koto, Lap Steel Guitar, Lead
  Vocals, Lute, Lyre, Mambo, Mandolin, Mariachi, Marimba, Marxophone, Mellotron, Melodica, Melody,
  Metallophone, Mezzo-Soprano, MIDI, Mini Moog, Moog, Musical Box, Musical Saw, Oboe, Orchestral,
  Organ, Other Instruments, Other Vocals, Overdub, Pedal Piano, Percussion, Piano, Piccolo, Pipa,
  Pipe Organ, Psaltery, Recorder, Reeds, Remix Vocals, Rhodes Piano, Rhythm, Rhythm Stick, Sample,
  Saxophone, Sequencing, Shofar, Sitar, Slit Drum, Soprano, Soprano Saxophone, Spoken Vocals, Steel
  Drums, Steel Pan, String Quartet, Strings, Struck Idiophone, Symphonic, Synthesizer, Synthesizer
  Strings, Tabla, Tambourine, Tenor Saxophone, Theorbo Lute, Theremin, Trombone, Trumpet, Tuba,
  Turntable, Ukulele, Vacuum Cleaner, Valved Brass Instruments, Vibraphone, Vihuela, Viola, Viola da
  Gamba, Violin, Virginal, Vocal, Vuvuzela, Whistle, Wind, Woodwind, Wurlitzer Electric Piano, Xiao,
  Yangqin`

/** The roles of those who arranged a work rather than composed it. */
export const arrangerRoles: ReadonlySet<string> = new Set([
  ...otherRoles,
  ...instruments.split(',').map(instrument => `${instrument.trim().replace(/\s+/g, ' ')} Arrangement`),
])
