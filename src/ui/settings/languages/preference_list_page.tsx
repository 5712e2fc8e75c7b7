/*
 * Draws a page with a heading, a description and a list of preferences that can be dragged and
 * switched. It holds no state: a drag or a switch makes a new array and hands it whole to
 * `onChanged`, and the change shows once the caller renders with new `preferences`. The caller's
 * functions supply the key, name and look of each entry, so the list needs to know just the two
 * flags.
 */
import type { ReactNode } from 'react'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { UiLogPoint } from '#src/design_system/log_points/ui_log_point.tsx'
import {
  movedItem,
  ReorderableOptionItem,
  ReorderableOptionList,
} from '#src/ui/controls/reorderable_options.tsx'
import { TabletPageMargin, usePageMargins, usePagePadding } from '#src/ui/layout/page_margin.tsx'
import { StandardAppBarHeaderSliver } from '#src/ui/pages/headers/page_headers.tsx'
import { PageHeadingText, StandardScrollViewPageBody } from '#src/ui/pages/page_body.tsx'
import { View } from '#toolkit/views/basic.ts'

interface Preference {
  readonly enabled: boolean
  readonly allowModification: boolean
}

interface PreferenceListProps<P extends Preference> {
  preferences: readonly P[]
  /**
   * Must differ between the preferences, because the list knows its rows by these keys.
   */
  keyOf: (preference: P) => string
  /**
   * Used as the row's accessibility label, while `titleOf` gives what is drawn.
   */
  nameOf: (preference: P) => string
  titleOf: (preference: P) => ReactNode
  itemAutomationId: string
  /** All of them, in their new order. */
  onChanged: (preferences: P[]) => void
}

export interface PreferenceListPageProps<P extends Preference> extends PreferenceListProps<P> {
  /** In logs. */
  pageName: string
  title: string
  /** The names of the header's parts begin with it. */
  automationIdPrefix: string
  description: string
}

/** What the user prefers, in that order; each can be dragged, and switched on and off. */
export function PreferenceListPage<P extends Preference>({
  pageName,
  title,
  automationIdPrefix,
  description,
  ...list
}: PreferenceListPageProps<P>) {
  return (
    <UiLogPoint pageName={pageName}>
      <TabletPageMargin>
        <StandardScrollViewPageBody
          header={
            <StandardAppBarHeaderSliver
              automationIdPrefix={automationIdPrefix}
              title={
                // Long ones are better small than cut.
                <PageHeadingText minimumFontSize={20} automationId={`${automationIdPrefix}_title`}>
                  {title}
                </PageHeadingText>
              }
            />
          }
        >
          <Description>{description}</Description>
          <PreferenceList {...list} />
        </StandardScrollViewPageBody>
      </TabletPageMargin>
    </UiLogPoint>
  )
}

function Description({ children }: { children: string }) {
  // Spread first, so the top and bottom given here override any that it brings.
  const padding = usePagePadding()
  return (
    <View style={{ ...padding, paddingTop: 8, paddingBottom: 24 }}>
      <BodyText bodyTextType="bodyText2" automationId="settings_page_description">
        {children}
      </BodyText>
    </View>
  )
}

function PreferenceList<P extends Preference>({
  preferences,
  keyOf,
  nameOf,
  titleOf,
  itemAutomationId,
  onChanged,
}: PreferenceListProps<P>) {
  // The 16 taken off below is what a row adds itself: of a margin of 24, the list pads 8 and the
  // row the rest, which lines the rows up with the description.
  const { start, end } = usePageMargins()
  // A switch that reports the state it already has changes nothing, and `onChanged` isn't called.
  // Otherwise the one preference is copied with its new state and the others are passed on as the
  // same objects. It is found by identity, so it must come from the current `preferences`.
  const toggle = (preference: P, enabled: boolean) => {
    if (preference.enabled !== enabled)
      onChanged(preferences.map(other => (other === preference ? { ...other, enabled } : other)))
  }
  // The rows bring the usual margin with them.
  return (
    <View style={{ paddingStart: start - 16, paddingEnd: end - 16 }}>
      <ReorderableOptionList
        order={preferences.map(keyOf)}
        onReorder={(from, to) => onChanged(movedItem(preferences, from, to))}
        itemBuilder={index => {
          // `order` has one key for each preference, so an index from the list is within the
          // array, which the `!` relies on.
          const preference = preferences[index]!
          return (
            <ReorderableOptionItem
              title={titleOf(preference)}
              accessibilityLabel={nameOf(preference)}
              isOn={preference.enabled}
              allowModification={preference.allowModification}
              onToggle={isOn => toggle(preference, isOn)}
              automationId={itemAutomationId}
            />
          )
        }}
      />
    </View>
  )
}
