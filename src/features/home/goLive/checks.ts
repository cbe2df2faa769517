/*
 * Builds the short list of what a stream needs. Each topic has a function that gives its row, or
 * null where there is nothing to tell. allChecks joins them in a fixed order, which is also their
 * rank, because goLiveChecks cuts off the end. isAllClear reads the same list before that cut.
 */
import { msg } from '#shared/msg.ts';
import { formatList } from '../../../i18n/formatList.ts';
import { t, tp } from '../../../i18n/index.ts';
import { needsOf } from '../../relay/index.ts';
import { destinationNames, type MomentInputs, type Named } from './moment/index.ts';

/** One line of what a stream needs. */
export interface GoLiveCheck {
  id: 'internet' | 'obs' | 'platforms' | 'chat' | 'preflight';
  cls: 'ok' | 'todo' | 'bad' | 'warn' | 'wait';
  label: string;
  sub: string;
  /** How many things the pre-stream check has found. */
  count?: number;
}

/**
 * Serves as the cut and as the limit below which the internet line fills up the list.
 */
const MOST = 3;

/** What the last pre-stream check has found. */
export interface CheckVerdict {
  fails: number;
  warns: number;
}

interface CheckFacts
  extends Pick<MomentInputs, 'online' | 'obs' | 'relayOn' | 'relay' | 'signedOut' | 'broken' | 'readyChat'> {
  /** Null where none counts. */
  verdict: CheckVerdict | null;
}

function obsCheck({ obs }: CheckFacts): GoLiveCheck | null {
  if (!obs) return null;
  // For an OBS elsewhere the text says only that it isn't connected, not that it isn't open.
  const sub = obs.connected
    ? msg('Open and connected')
    : obs.running
      ? msg('Open, not connected')
      : obs.elsewhere
        ? msg('Not connected')
        : msg('Not open yet');
  return { id: 'obs', cls: obs.connected ? 'ok' : 'todo', label: 'OBS', sub: t(sub) };
}

function platformsCheck({ relayOn, relay, signedOut }: CheckFacts): GoLiveCheck | null {
  // What is known of them is from before the sign-in ran out.
  if (!relayOn || !relay || signedOut) return null;
  const say = (cls: GoLiveCheck['cls'], sub: string) =>
    ({ id: 'platforms', cls, label: t('Platforms'), sub }) as const;
  const enabled = relay.destinations.filter(one => one.enabled);
  const lacking = enabled.filter(({ state }) => state === 'needs_setup');
  // Has to come before the rest: with nothing enabled no later case would apply, and the row would
  // say '0 ready' as if all were well.
  if (enabled.length === 0) return say('todo', t('None picked yet'));
  if (lacking.length > 0) {
    const platforms = destinationNames(lacking);
    return say(
      'warn',
      lacking.length > 1
        ? t('{platforms} need stream keys', { platforms })
        : t('{platforms} needs a stream key', { platforms }),
    );
  }
  // The row has space for one need, so the first one is told. It goes before 'Connecting', which
  // would otherwise hide it.
  const [need] = needsOf(relay);
  if (need) return say('warn', need.title);
  if (enabled.some(({ state }) => state === 'connecting')) return say('wait', t('Connecting'));
  return say('ok', tp(enabled.length, '{count} ready', '{count} ready'));
}

const CONNECTING = ['idle', 'connecting', 'reconnecting', 'disconnected'];
/**
 * A missing `on` reads as on and a missing state as none of the listed ones, so a row with neither
 * isn't connecting and counts as a chat in hasChat.
 */
const isConnecting = ({ on, state = '' }: Named) => on !== false && CONNECTING.includes(state);
/** It is there, or will be once the stream begins. */
const hasChat = (row: Named) => row.on !== false && row.state !== 'error' && !isConnecting(row);

function chatCheck({ broken, readyChat }: CheckFacts): GoLiveCheck {
  const say = (cls: GoLiveCheck['cls'], sub: string) => ({ id: 'chat', cls, label: t('Chat'), sub }) as const;
  // One platform that is signed out outranks all chats that work.
  if (broken.length > 0) {
    return say('bad', t('{platform} signed out', { platform: formatList(broken.map(({ label }) => label)) }));
  }
  if (readyChat.length === 0) return say('todo', t('Nothing connected yet'));
  const { length: count } = readyChat.filter(hasChat);
  // One chat that works is enough for 'ok', even beside a row in error. Only without any does
  // connecting go before 'Not connected'.
  if (count > 0) return say('ok', tp(count, '{count} connected', '{count} connected'));
  return readyChat.some(isConnecting) ? say('wait', t('Connecting')) : say('warn', t('Not connected'));
}

function preflightCheck({ verdict }: CheckFacts): GoLiveCheck | null {
  if (!verdict) return null;
  const { fails, warns } = verdict;
  const row = { id: 'preflight', label: t('Pre-stream check') } as const;
  // Fails hide the warns: 2 fails and 3 warns give a row with the count 2.
  if (fails > 0) return { ...row, cls: 'bad', count: fails, sub: t('{count} to fix', { count: fails }) };
  if (warns > 0) {
    return { ...row, cls: 'warn', count: warns, sub: t('{count} worth a look', { count: warns }) };
  }
  return { ...row, cls: 'ok', sub: t('All clear') };
}

function allChecks(facts: CheckFacts) {
  const internet = { id: 'internet', label: t('Internet') } as const;
  const found = [
    facts.online ? null : { ...internet, cls: 'bad' as const, sub: t('Not connected') },
    obsCheck(facts),
    platformsCheck(facts),
    chatCheck(facts),
    preflightCheck(facts),
  ].filter(row => row !== null);
  // Offline leads the list, online only fills it up. With rows for OBS, platforms and chat there
  // are three already, and it is left out.
  if (facts.online && found.length < MOST) found.push({ ...internet, cls: 'ok', sub: t('Connected') });
  return found;
}

/** What a stream needs, in a few lines: the most that has room. */
export const goLiveChecks = (facts: CheckFacts): GoLiveCheck[] => allChecks(facts).slice(0, MOST);

/** Also of what has no room. */
export const isAllClear = (facts: CheckFacts) =>
  allChecks(facts).every(({ cls }) => cls === 'ok' || cls === 'wait');
