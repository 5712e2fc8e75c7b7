import { Text, View } from '#toolkit/views/basic.ts'
import type { StyleProp } from '#toolkit/views/style.ts'

/** Letters of one width, at the size that the panel gives. */
export const monospaced = { fontFamily: 'Menlo' } as const

/** What a section tells, line by line. */
export const ReadOut = ({ lines, style }: { lines: readonly string[]; style?: StyleProp }) => (
  <View style={style}>
    {lines.map((line, index) => (
      // biome-ignore lint/suspicious/noArrayIndexKey: the lines of one text
      <Text key={index} style={monospaced}>
        {line}
      </Text>
    ))}
  </View>
)
