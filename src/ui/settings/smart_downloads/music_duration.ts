/*
 * Works out how much music fits into the budget of smart downloads and finds something that takes
 * about as long. secondsOfSmartDownloads divides the budget by the estimated bytes per second;
 * comparisonFor looks the seconds up in a table and returns a message name, which the caller
 * translates. The table must stay sorted from short to long, because the search takes the last row
 * that fits.
 */
import { random } from '#common/random.ts'
import type { DownloadManager } from '#src/downloads/download_manager.ts'
import type { PlainMessage } from '#src/l10n/s.ts'

/**
 * The table counts in seconds, so an hour is 3600 and a day 86,400.
 */
const hour = 3600
const day = 24 * hour

/** What people do with more music than so many seconds. The first one also stands for less. */
const comparisons: readonly (readonly [seconds: number, texts: readonly [PlainMessage, PlainMessage]])[] = [
  [
    1 * hour,
    ['enoughMusicForADriveFromSanFranciscoToPaloAlto', 'enoughMusicForATrainJourneyFromLondonToOxford'],
  ],
  [
    2 * hour,
    [
      'enoughMusicForATrainJourneyFromWashingtonDcToPhiladelphia',
      'enoughMusicForASailFromPortoToTheDouroValley',
    ],
  ],
  [4 * hour, ['enoughMusicToCompleteAThousandPieceJigsawPuzzle', 'enoughTimeForA10MileHike']],
  [8 * hour, ['enoughMusicForAFlightFromParisToMombasa', 'enoughMusicForAFlightFromNewYorkToLondon']],
  [
    12 * hour,
    ['enoughMusicForATrainJourneyFromMadridToMarseille', 'enoughMusicForAFlightFromSanFranciscoToTokyo'],
  ],
  [
    16 * hour,
    ['enoughMusicForADriveFromVancouverToSanFrancisco', 'enoughMusicForATrainJourneyFromParisToBudapest'],
  ],
  [
    20 * hour,
    [
      'enoughTimeForTheWorldsLongestNonstopFlightNewYorkToSingapore',
      'enoughForANonstopDriveFromLosAngelesToChicago',
    ],
  ],
  [
    1 * day,
    ['enoughMusicForANonstopDriveFromChicagoToPhoenix', 'enoughMusicForANonstopDriveFromBerlinToIstanbul'],
  ],
  [
    2 * day,
    ['enoughMusicForAHypotheticalFlightAroundTheWorld', 'enoughMusicForADriveFromRioDeJaneiroToAsuncion'],
  ],
  [3 * day, ['enoughMusicForADriveFromNordkappToGibraltar', 'enoughMusicToLearnTheBasicsOfPottery']],
  [
    4 * day,
    ['enoughMusicForALeisurelyDriveFromBogotaToLima', 'enoughMusicForASailFromLosAngelesToCaboSanLucas'],
  ],
  [5 * day, ['enoughMusicForAScenicDriveFromScotlandToGreece', 'enoughMusicToSoundtrackAYogaRetreat']],
  [6 * day, ['enoughTimeToBuildAnElaborateTreehouse', 'enoughMusicToTravelTheEntireTransSiberianRailway']],
  [7 * day, ['enoughTimeForASailAcrossTheAtlantic', 'enoughMusicForADriveFromPortugalToSiberia']],
  [14 * day, ['enoughTimeForALongWellDeservedVacation', 'enoughTimeToLearnTheBasicsOfCapoeira']],
  [21 * day, ['enoughTimeToGetTheGistOfWatercolorPainting', 'enoughTimeToWeldAMetalSculpture']],
  [30 * day, ['enoughTimeToWriteANovella', 'enoughTimeToGetLostInAlaska']],
  [90 * day, ['enoughTimeToBecomePrettyDecentAtForgery', 'enoughTimeToSendYourKidsToSummerCamp']],
  [180 * day, ['enoughTimeToWriteYourFirstGreatNovel', 'enoughTimeToTraverseTheEntireGlobalRailwaySystem']],
  [365 * day, ['enoughTimeToWalkFromCapeTownToMagadanRussia', 'enoughTimeToWatchEveryBeatlesShowInHamburg']],
  [730 * day, ['enoughTimeToDriveAroundTheEarthMultipleTimes', 'enoughTimeToBecomeFluentInANewLanguage']],
  [1825 * day, ['enoughTimeForACorkTreeToMatureForHarvest', 'enoughTimeToFlyToMarsAndBack']],
  [3650 * day, ['enoughMusicForALifetime', 'enoughTimeToSpaceTravelToPluto']],
]

/** One of two, by chance. Gives the name of the text. */
export function comparisonFor(seconds: number): PlainMessage {
  // The bound is exclusive: exactly 8 hours (28,800) still gets the row of 4 hours, and 28,801 the
  // row of 8. For 30,435 seconds the last smaller bound is 28,800. With an hour or less no row
  // matches, and the first one steps in.
  const [, texts] = comparisons.findLast(([least]) => least < seconds) ?? comparisons[0]!
  // Drawn anew on each call, so the same seconds can give another text. Callers that want a steady
  // text must keep the name.
  return texts[random.below(2)]!
}

/** How many seconds of music smart downloads have room for; none while nobody knows what music takes. */
export async function secondsOfSmartDownloads(
  downloads: Pick<DownloadManager, 'estimatedMediaBytesPerSecond' | 'smartDownloads'>,
): Promise<number | undefined> {
  // The budget is read only after this wait, so a budget changed in the meantime is the one that
  // counts.
  const rate = await downloads.estimatedMediaBytesPerSecond()
  // The check comes before the division: a rate of 0 would otherwise give Infinity seconds.
  // Undefined means unknown, which differs from a budget of 0, for which the result is 0.
  return rate > 0 ? Math.round(downloads.smartDownloads.maxTotalContentSize / rate) : undefined
}
