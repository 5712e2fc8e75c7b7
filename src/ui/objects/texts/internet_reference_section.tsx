/*
 * Shows an artist's references as a row of icons, each of which opens its address when tapped. One
 * map decides which references count and also supplies their icon and logged name, so the exported
 * check and the row agree. The row is a component of its own inside the log point, so that the
 * context with which it reports taps lies below that section.
 */
import { InteractiveIcon } from '#src/design_system/controls/buttons/interactive_icon.tsx'
import { reportInput, UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import type { Reference } from '#src/records/artist_records.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import type { IconName } from '#toolkit/text/icon_names.ts'
import { useViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'

/** By the server's words for them. All others aren't shown. */
const shown = new Map<string, { type: string; icon: IconName }>([
  ['Facebook', { type: 'facebook', icon: 'facebook' }],
  ['Twitter', { type: 'twitter', icon: 'twitter' }],
  ['OfficialWebsite', { type: 'officialWebSite', icon: 'website' }],
])

/**
 * Lets a caller find out whether the section would have an icon for a reference. The match is
 * exact: `Facebook` is shown, `facebook` isn't.
 */
export const isShownReference = ({ type }: Reference): boolean => shown.has(type)

/** An artist's own places on the web. */
export const InternetReferenceSection = ({ references }: { references: readonly Reference[] }) => (
  <UiLogPoint sectionName="Internet Reference Section">
    <References references={references} />
  </UiLogPoint>
)

function References({ references }: { references: readonly Reference[] }) {
  const context = useViewContext()
  return (
    <View ref={context.ref} style={{ flexDirection: 'row', alignItems: 'flex-start', gap: 10 }}>
      {references.map(({ type: name, url }) => {
        // A type that isn't in the map gives the empty object, so `icon` is undefined and nothing
        // is rendered for it.
        const { type, icon } = shown.get(name) ?? {}
        return (
          icon && (
            <InteractiveIcon
              key={url}
              icon={icon}
              automationId={`internet_reference_${type}`}
              accessibilityLabel={name}
              onTap={() => {
                reportInput(context, `URL/URI (InternetReferenceType.${type} ${url})`, 'tap')
                openWebPage(url)
              }}
            />
          )
        )
      })}
    </View>
  )
}
