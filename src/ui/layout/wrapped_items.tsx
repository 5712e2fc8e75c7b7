import { Children, Fragment, type ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { LineSeparator, View } from '#toolkit/views/basic.ts'
import type { Style } from '#toolkit/views/style.ts'

export interface WrappedItemArrangementViewProps {
  /** The last item comes first, at the far end of the last line. */
  reversed?: boolean
  /** With a line between neighbours. */
  separated?: boolean
  /** Of the items in each line. */
  alignment?: Style['justifyContent']
  children?: ReactNode
}

/** Items in as many lines as they need. */
export function WrappedItemArrangementView({
  reversed = false,
  separated = false,
  alignment = 'center',
  children,
}: WrappedItemArrangementViewProps) {
  const items = Children.toArray(children)
  return (
    <View
      style={{
        flexDirection: reversed ? 'row-reverse' : 'row',
        flexWrap: reversed ? 'wrap-reverse' : 'wrap',
        justifyContent: alignment,
        alignItems: 'center',
        rowGap: 8,
        columnGap: separated ? 5 : 8,
      }}
    >
      {(reversed ? items.toReversed() : items).map((item, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the items have keys of their own
        <Fragment key={index}>
          {separated && index > 0 && (
            <LineSeparator>
              <BodyText bodyTextType="bodyText2" colorId={colorIds.muted}>
                {' | '}
              </BodyText>
            </LineSeparator>
          )}
          {item}
        </Fragment>
      ))}
    </View>
  )
}
