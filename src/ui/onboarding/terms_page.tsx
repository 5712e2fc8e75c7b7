/*
 * Shows the terms step of onboarding: a heading, a button that accepts the terms through the given
 * state, and a sentence with links to the terms and the privacy policy. The sentence comes from
 * the localisation with marks around the page names, and the styler finds the link for each mark
 * in a map built once for the module.
 */
import { PrimaryButton } from '#src/design_system/controls/buttons/buttons.tsx'
import { textThemeIds } from '#src/design_system/controls/texts/styled_text.tsx'
import {
  type InteractiveTokenStyle,
  TokenizedStringStyler,
} from '#src/design_system/controls/texts/tokenized_string_styler.tsx'
import { colorIds } from '#src/design_system/themes/colors.ts'
import { styleIds } from '#src/design_system/themes/style_families.ts'
import { webLinks } from '#src/environment/web_links.ts'
import { useS } from '#src/l10n/localizations.tsx'
import type { TermsState } from '#src/onboarding/start_steps.ts'
import { openWebPage } from '#src/ui/layout/open_web_page.ts'
import { View } from '#toolkit/views/basic.ts'
import { OnboardingHeading } from './onboarding_chrome.tsx'

export function OnboardingTermsPage({ state }: { state: TermsState }) {
  const s = useS()
  return (
    <View style={{ alignItems: 'center' }}>
      <OnboardingHeading>{s.allYourMusicEveryWhereYouGo}</OnboardingHeading>
      <PrimaryButton automationId="onboarding_terms_accept" onTap={() => state.acceptTerms()}>
        {s.acceptContinue}
      </PrimaryButton>
      <View style={{ marginTop: 24 }}>
        <TermsAgreeToContinueText />
      </View>
    </View>
  )
}

const textThemeId = textThemeIds.body('bodyText2')
/**
 * Takes a function rather than an address, so the address is worked out at each tap and not when
 * the module loads.
 */
const linkTo = (address: () => string): InteractiveTokenStyle => ({
  textThemeId,
  linkThemeId: styleIds.textLink.primary,
  onTap: () => openWebPage(address()),
})

// The marks go along with the names of the pages, wherever a language has them in the sentence.
const links = new Map([
  ['<terms>', linkTo(webLinks.termsAndConditions)],
  ['<priv>', linkTo(webLinks.privacyPolicy)],
])

function TermsAgreeToContinueText() {
  const s = useS()
  // The same mark stands before and after a name, without a slash: a name "Terms" goes in as
  // `<terms>Terms<terms>`. Each mark has to match a key of `links` exactly, or its name finds no
  // link style there.
  const text = s.toContinueYouMustAgree(
    `<terms>${s.termsAndConditions}<terms>`,
    `<priv>${s.privacyPolicy}<priv>`,
  )
  return (
    <TokenizedStringStyler
      text={text}
      alignment="center"
      styleLookup={links}
      defaultTokenStyle={{ textThemeId, colorId: colorIds.title }}
    />
  )
}
