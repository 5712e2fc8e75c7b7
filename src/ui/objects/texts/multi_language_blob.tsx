/*
 * Shows one of several texts, with a menu of sources and languages and the credit below it. Each
 * text is known by an identifier made of its source and language; the chosen one is kept in
 * component state and picks the text at each render, with the first text as fallback. A choice
 * passes from the dropdown into that state and is then told to the owner, who can hand it back
 * later as the initial identifier.
 */
import { type ReactNode, useState } from 'react'
import { AnimatedContentSwapper } from '#src/design_system/controls/content_swapper.tsx'
import { PrimaryStringMenuItem } from '#src/design_system/controls/menus/menu_items.tsx'
import { PrimaryPopUpMenuButton } from '#src/design_system/controls/menus/popup_menus.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import type { Insets } from '#src/design_system/themes/theme_specs.ts'
import { TranslationHelpers } from '#src/l10n/translation_helpers.ts'
import type { LocalizedTextBlob } from '#src/records/text_records.ts'
import { View } from '#toolkit/views/basic.ts'
import { Icon } from '#toolkit/views/picture.tsx'
import { ReviewWidget } from './review_widget.tsx'
import { WikipediaBlob } from './wikipedia_blob.tsx'

/**
 * `Rovi-albums` and `en` give `rovi-albums:en`. State, menu and title lookup all use this form, so
 * a pair of source and language has to be unique among the blobs.
 */
const identifierOf = ({ source, language }: LocalizedTextBlob) => `${source}:${language}`.toLowerCase()

/** One that the application doesn't know goes by its own name. */
const titleOf = (identifier: string) => TranslationHelpers.contentLanguages.get(identifier) ?? identifier

export interface MultiLanguageBlobProps {
  /** The first is shown until another one is chosen. */
  blobs: readonly LocalizedTextBlob[]
  /** In lower case, the sources whose texts are reviews; all others are Markdown. */
  reviewSources: readonly string[]
  /**
   * Called at each render with the text that is shown, so the credit follows the choice.
   */
  attributionBuilder: (blob: LocalizedTextBlob) => ReactNode
  contentPadding?: Insets
  centredImageSets?: boolean
  /**
   * Moves the menu from above the text to between the text and its credit.
   */
  languagePickerBelowText?: boolean
  /** For a text that is shown again: what was chosen before, as it was told. */
  initialIdentifier?: string | undefined
  /**
   * Gets the identifier in lower case, such as `wikipedia:xx`. It isn't called for the text that
   * is shown at first.
   */
  onChosen?: (identifier: string) => void
}

/** A text about an album, artist or composition, from one of several sources and in one of several languages. */
export function MultiLanguageBlob({
  blobs,
  reviewSources,
  attributionBuilder,
  contentPadding,
  centredImageSets,
  languagePickerBelowText = false,
  initialIdentifier,
  onChosen,
}: MultiLanguageBlobProps) {
  // The initial value counts only at mounting; a later change of `initialIdentifier` doesn't alter
  // the choice.
  const [chosen, choose] = useState(initialIdentifier)
  // The choice may be absent from a new list of blobs. The first is then shown, but `chosen` is
  // kept, so the choice comes back when its text does.
  const blob = blobs.find(blob => identifierOf(blob) === chosen) ?? blobs[0]
  // An empty list shows nothing at all, neither menu nor credit.
  if (!blob) return null
  const identifier = identifierOf(blob)
  const picker = (
    <View style={[contentPadding, { alignItems: 'flex-start' }]}>
      <ContentLanguageDropdown
        identifiers={blobs.map(identifierOf)}
        selectedIdentifier={identifier}
        onChanged={identifier => {
          choose(identifier)
          onChosen?.(identifier)
        }}
      />
    </View>
  )
  // The key of the view inside the swapper is the identifier, so another choice makes a new child
  // instead of changing the old one in place.
  return (
    <View>
      {!languagePickerBelowText && picker}
      <View style={contentPadding}>
        <View style={{ paddingBottom: 48 }}>
          <AnimatedContentSwapper alignment="fill">
            <View key={identifier}>
              {reviewSources.includes(blob.source.toLowerCase()) ? (
                <ReviewWidget review={blob} largeText />
              ) : (
                <WikipediaBlob text={blob.text} centredImageSets={centredImageSets} />
              )}
            </View>
          </AnimatedContentSwapper>
        </View>
      </View>
      {languagePickerBelowText && picker}
      <View style={contentPadding}>{attributionBuilder(blob)}</View>
    </View>
  )
}

interface ContentLanguageDropdownProps {
  identifiers: readonly string[]
  selectedIdentifier: string
  onChanged: (identifier: string) => void
}

/**
 * Holds no choice of its own. The owner passes the selection back in, so the face changes only
 * once `onChanged` has led to a new render there.
 */
function ContentLanguageDropdown({
  identifiers,
  selectedIdentifier,
  onChanged,
}: ContentLanguageDropdownProps) {
  const color = useThemeColor(colorIds.title)
  return (
    <PrimaryPopUpMenuButton
      automationId="content_language"
      selectedItemIdentifier={selectedIdentifier}
      menuItems={identifiers.map(identifier => {
        const title = titleOf(identifier)
        return {
          identifier,
          title,
          item: (
            <PrimaryStringMenuItem
              label={title}
              textInsets={{ paddingTop: 0, paddingStart: 8, paddingEnd: 0, paddingBottom: 0 }}
            />
          ),
        }
      })}
      choiceHandler={identifier => {
        onChanged(identifier)
        return identifier
      }}
      face={
        <View style={{ flexDirection: 'row', alignItems: 'center', gap: 6 }}>
          <Icon name="language" style={{ color }} />
          <BodyText bodyTextType="bodyText2" color={color}>
            {titleOf(selectedIdentifier)}
          </BodyText>
        </View>
      }
    />
  )
}
