/*
 * Lets a developer override the settings for keeping the log on disk and sending it, and tells how
 * the recording is doing. Each row looks up its bit by name, offers the options through a dropdown
 * and names the server's value while an override hides it. The rows keep no state of their own;
 * they are right because the whole view renders again when bits change.
 */
import type { Bit } from '#src/bits/bit.ts'
import { BitOverrideView } from '#src/bits/bit_override_view.ts'
import { Bits } from '#src/bits/bits.ts'
import { SupportLogs } from '#src/support/support_logs.ts'
import { useLastBusEvent } from '#src/ui/layout/following.ts'
import { Text, View } from '#toolkit/views/basic.ts'
import { DropdownOverrideControl, levelNames, type OverrideOption } from '../bits/override_controls.tsx'
import { bitValueText } from '../bits/override_text.ts'
import { usePolled } from '../read_out.tsx'

/**
 * The names are only the ends of the bits' names; the common beginning is put before them when the
 * rows are made.
 */
const bits: readonly (readonly [label: string, name: string, options: readonly OverrideOption[]])[] = [
  ['Record to disk at level', 'level', levelNames],
  ['Reachable for support upload', 'upload.enabled', [true, false]],
  ['Customer can send logs', 'upload.by_user.enabled', [true, false]],
]

/**
 * Looked up by the value of SupportLogs.recording, so a new state there needs a text here.
 */
const recordingTexts = {
  off: 'Not recording — set a level above to start.',
  failed:
    'Stopped after a write error. Recording restarts on the next launch, or when the level is set to OFF and back.',
  starting: 'Starting…',
  on: 'Recording to disk.',
} as const

/** What of the log is kept in files, and who may have it. */
export function RecordingSettings() {
  // Called for the new render alone; its result is not used.
  useLastBusEvent('bits.updated')
  return (
    <View style={{ gap: 8 }}>
      {bits.map(([label, name, options]) => (
        <OverrideRow
          key={name}
          label={label}
          bit={Bits.get(`tarnmobile.logging.local_disk.${name}`)}
          options={options}
        />
      ))}
      <Text>{recordingTexts[usePolled(() => SupportLogs.recording)]}</Text>
    </View>
  )
}

interface OverrideRowProps {
  label: string
  bit: Bit
  options: readonly OverrideOption[]
}

function OverrideRow({ label, bit, options }: OverrideRowProps) {
  // Made on each render, so it tells the present override. A server value without text is shown as
  // "unset".
  const { hasOverride, serverValue } = new BitOverrideView(bit)
  return (
    <View>
      <View style={{ flexDirection: 'row', alignItems: 'center', gap: 8 }}>
        <Text style={{ flex: 3 }}>{label}</Text>
        <DropdownOverrideControl bit={bit} options={options} style={{ flex: 2 }} />
      </View>
      {hasOverride && <Text>{`overriding the server value: ${bitValueText(serverValue) || 'unset'}`}</Text>}
    </View>
  )
}
