/*
 * Lets the user decide about tracks that a playlist would hold twice. The analysis names the case,
 * the case picks the texts and buttons, and the button pressed closes the dialog with an answer
 * that is mapped back to one of two id lists in the analysis. Nothing is added to the playlist
 * here; the ids go back to the caller.
 */
import { PrimaryButton, SecondaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { BodyText } from '#src/design_system/controls/texts/styled_text.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { useThemeColor } from '#src/design_system/themes/theme.tsx'
import { useS } from '#src/l10n/localizations.tsx'
import type { S } from '#src/l10n/s.ts'
import type {
  DuplicatePlaylistDialogCase,
  DuplicateTrackAnalysis,
} from '#src/library/playlists/duplicate_tracks.ts'
import type { ViewContext } from '#toolkit/tree/view_context.ts'
import { View } from '#toolkit/views/basic.ts'
import { showDialog } from '#toolkit/views/dialog.tsx'

type Answer = 'new' | 'all'
/**
 * An entry without `answer` is the refusal: it closes the dialog with undefined.
 */
type Answers = readonly { readonly text: string; readonly answer?: Answer }[]

interface Warning {
  readonly title: string
  readonly message: string
  /** The first is the main one where they stand above each other, and the second where side by side. */
  readonly answers: Answers
  readonly footnote?: string
}

/**
 * Builds the texts for all four cases at each render, and `Content` picks one. The Record type
 * makes the compiler demand an entry here when a case is added.
 */
function warningOf(
  s: S,
  { playlistName, duplicateTrackIds }: DuplicateTrackAnalysis,
): Record<Exclude<DuplicatePlaylistDialogCase, 'none'>, Warning> {
  const refuseOrAdd: Answers = [{ text: s.dontAdd }, { text: s.addAnyway, answer: 'all' }]
  return {
    singleDuplicate: {
      title: s.duplicateTrackFound,
      message: s.duplicateTrackAlreadyInPlaylist(playlistName),
      answers: refuseOrAdd,
    },
    allDuplicates: {
      title: s.duplicateTracksFound,
      message: s.duplicateTracksAllAlreadyInPlaylist(playlistName),
      answers: refuseOrAdd,
    },
    partial: {
      title: s.duplicateTracksFound,
      message: s.duplicateTracksSomeAlreadyInPlaylist(playlistName),
      answers: [
        { text: s.addOnlyNewTracks, answer: 'new' },
        { text: s.addAllTracks, answer: 'all' },
      ],
      footnote: s.includingNDuplicates(duplicateTrackIds.length),
    },
    selfDuplicates: {
      title: s.duplicateTracksFound,
      message: s.duplicateTracksSelectionContainsDuplicates(playlistName),
      answers: [
        { text: s.skipDuplicates, answer: 'new' },
        { text: s.addAnyway, answer: 'all' },
      ],
    },
  }
}

/** Asks which tracks to add when some would be in the playlist twice. Gives their ids, or none. */
export async function resolveDuplicateTracks(
  context: ViewContext,
  analysis: DuplicateTrackAnalysis,
): Promise<readonly string[] | undefined> {
  const { caseType, trackIdsToAdd, newTrackIds } = analysis
  // No question is needed, and the return also narrows `caseType`, so that below it can index the
  // warnings, which have no entry for 'none'.
  if (caseType === 'none') return trackIdsToAdd
  const answer = await showDialog<Answer>(context, route => (
    <Content analysis={analysis} caseType={caseType} close={answer => route.close(answer)} />
  ))
  // Without an answer this gives undefined, not an empty list, so the caller can tell a refusal
  // apart from having no ids.
  return answer && { all: trackIdsToAdd, new: newTrackIds }[answer]
}

interface ContentProps {
  analysis: DuplicateTrackAnalysis
  caseType: Exclude<DuplicatePlaylistDialogCase, 'none'>
  close: (answer?: Answer) => void
}

function Content({ analysis, caseType, close }: ContentProps) {
  const { title, message, answers, footnote } = warningOf(useS(), analysis)[caseType]
  // True only when each button adds something, as in `partial` and `selfDuplicates`; where one of
  // them refuses, they stand in a row.
  const isStacked = answers.every(({ answer }) => answer)
  return (
    <View
      testID="duplicate_track_warning"
      style={{
        width: 318,
        padding: 16,
        borderRadius: 8,
        backgroundColor: useThemeColor(colorIds.background),
      }}
    >
      <BodyText bodyTextType="bodyText1" highlightValue alignment="center" style={{ marginBottom: 24 }}>
        {title}
      </BodyText>
      <BodyText bodyTextType="bodyText2" alignment="center" style={{ marginBottom: 32 }}>
        {message}
      </BodyText>
      <View style={{ flexDirection: isStacked ? 'column' : 'row', justifyContent: 'center', gap: 16 }}>
        {answers.map(({ text, answer }, place) => {
          // Stacked, place 0 gives true === true and is primary; in a row, place 0 gives true ===
          // false and is secondary, so place 1 becomes primary. Hence the order in `answers`
          // decides which button stands out.
          const Button = (place === 0) === isStacked ? PrimaryButton : SecondaryButton
          return (
            <Button
              key={text}
              sizeCategory="standard"
              automationId={`duplicates_${answer ?? 'cancel'}`}
              onTap={() => close(answer)}
              style={isStacked && { width: '100%' }}
            >
              {text}
            </Button>
          )
        })}
      </View>
      {footnote && (
        <BodyText
          bodyTextType="bodyText3"
          alignment="center"
          colorId={colorIds.dimmedIcon}
          style={{ marginTop: 4 }}
        >
          {footnote}
        </BodyText>
      )}
    </View>
  )
}
