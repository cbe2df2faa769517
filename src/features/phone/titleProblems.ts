/*
 * Finds the platforms where the stream's title or category fails to arrive, and the words to say
 * so. titleProblems asks problemOf about each destination and drops the empty answers, keeping the
 * order of the status. problemOf first rules out places where nothing is wanted or possible, then
 * looks at access, and last at what the cloud reported for that destination's id.
 */
import type { FullRelayStatus, RelayDestinationStatus } from '#shared/contract/relay.ts';
import { isText } from '#shared/settings/rules.ts';
import { t } from '../../i18n/index.ts';

/**
 * Holds undefined too, so a destination without any titleAccess is passed over.
 */
const OUT_OF_REACH = new Set([undefined, '', 'unsupported', 'unavailable']);
const WITH_CATEGORY = new Set(['twitch', 'kick']);

function isTitled({ streamTitle, streamCategory }: FullRelayStatus) {
  // The category may be plain text or an object with a name; either one counts as a title.
  return Boolean(streamTitle || (isText(streamCategory) ? streamCategory : streamCategory?.name));
}

/** Why the title doesn't reach one platform; empty when it does, or nobody here could change it. */
function problemOf(one: RelayDestinationStatus, status: FullRelayStatus, isTeammate: boolean): string {
  const { id, platform, state, titleAccess, titleMode, categoryMode, label } = one;
  // Only an explicit off turns the category off. Twitch with its title off may thus still report a
  // category problem, while YouTube with its title off has none.
  const wantsCategory = WITH_CATEGORY.has(platform) && categoryMode !== 'off';
  if (state === 'retired' || OUT_OF_REACH.has(titleAccess)) return '';
  if (titleMode === 'off' && !wantsCategory) return '';

  const titled = isTitled(status);
  const isForOwner = titleAccess === 'connect' || titleAccess === 'upgrade' || titleAccess === 'reconnect';
  // Access is for the owner to mend, so a teammate hears nothing of it.
  if (isTeammate && isForOwner && (titled || titleAccess !== 'connect')) return '';
  if (titleAccess === 'connect' && titled) return '';
  if (titleAccess === 'upgrade') return '';
  if (titleAccess === 'reconnect') {
    return t("{label} no longer accepts Sendaro Cloud's connection. Reconnect it.", { label });
  }
  // No report for this id means no known problem, and falls through to the empty text.
  const sync = status.titleSync?.[id] ?? {};
  if (sync.state === 'needs-connect') return sync.error || t('Reconnect {label}.', { label });
  if (sync.state === 'error') return sync.error ?? '';
  // Reached only when the title itself has no error, so a destination tells one problem at a time,
  // the title's first.
  return sync.categoryState === 'error' ? (sync.categoryError ?? '') : '';
}

export interface TitleProblem {
  destination: RelayDestinationStatus;
  text: string;
}

export const titleProblems = (status: FullRelayStatus, isTeammate: boolean): TitleProblem[] =>
  (status.destinations ?? [])
    .map(destination => ({ destination, text: problemOf(destination, status, isTeammate) }))
    .filter(({ text }) => text !== '');
