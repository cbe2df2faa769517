/*
 * Holds the sentences for the settings check and the private test, chosen by what streams. An
 * ingest comes in, `checkWording` sends it to the builder for a phone, for OBS or for another app,
 * and the finished `CheckWording` goes back. `ingestWording` divides ingests in the same three
 * ways, but gives names to put into other sentences. The functions at the end don't touch the
 * wording: they read a check run and tell whether it is still going, how many fixes it found and
 * how it ended.
 */
import type { ObsCheckItem, ObsCheckRun } from '#shared/contract/obsCheck.ts';
import { type Ingest, streamAppById } from '#shared/streamApps/index.ts';
import { t, tp } from '../../../../i18n/index.ts';

/** What the settings check and the private test say, in the words of whatever streams. */
export interface CheckWording {
  /** Before a check, while nothing comes in, and while a stream does. */
  idle: string;
  idleLive: string;
  button: string;
  /** While it waits. */
  start: string;
  /** The stream came with another key, and did so until the waiting ended. */
  wrongKey: string;
  wrongKeyEnd: string;
  nothing: string;
  /** What to look at when nothing arrives, the most likely first. */
  hints: readonly string[];
  /**
   * A function, since the number is known only once a check has read the stream, long after the
   * other sentences were built.
   */
  changeIn: (count: number) => string;
  setUp: string;
  /** After a test: with something to change, ready to go live, and without a platform to go live on. */
  stopFix: string;
  stopLive: string;
  stop: string;
}

/**
 * A function and not a constant, so that `t` runs at each call. A constant would hold on to
 * whatever `t` gave when the module was loaded.
 */
const obsWording = (): CheckWording => ({
  idle: t('Press the button, then Start Streaming in OBS.'),
  idleLive: t('The check reads the stream that OBS sends right now. Your platforms keep getting it.'),
  button: t('Check my OBS settings'),
  start: t('Now press {button} in OBS.', { button: t('Start Streaming') }),
  wrongKey: t(
    'OBS reached Sendaro with a wrong stream key. Go back to part 2, copy the stream key again and paste it where it says, then press Start Streaming again.',
  ),
  wrongKeyEnd: t(
    'OBS kept using a wrong stream key. Go back to part 2 and copy the stream key into OBS again.',
  ),
  nothing: t('Nothing arrived from OBS.'),
  hints: [
    t('Service must be Custom…, with the server and the stream key pasted whole, no spaces at either end.'),
    t(
      'Press Start Streaming at the bottom right of OBS. If OBS says it failed to connect, copy the server again.',
    ),
    t('Made a new stream key? The old one stopped working: paste the new one.'),
  ],
  // `tp` takes the count first to choose between the two forms: 1 gives "1 thing to change in
  // OBS", 3 gives "3 things to change in OBS".
  changeIn: count => tp(count, '{count} thing to change in OBS', '{count} things to change in OBS'),
  setUp: t('OBS is set up right.'),
  stopFix: t('Press Stop Streaming in OBS, change the settings above, then check again.'),
  stopLive: t('Go live on your platforms now, or press Stop Streaming in OBS and go live later.'),
  stop: t('Press Stop Streaming in OBS. The next time you press Start Streaming, you are live.'),
});

/**
 * Takes no ingest: the sentences are the same whichever app runs on the phone. A wrong key is
 * called a wrong stream ID here, since that is what the streamer pasted.
 */
const phoneWording = (): CheckWording => ({
  idle: t('Press the button, then start streaming in your app.'),
  idleLive: t('The check reads the stream that your phone sends right now. Your platforms keep getting it.'),
  button: t("Check my phone's settings"),
  start: t('Now start streaming in your app.'),
  wrongKey: t(
    'Your phone reached Sendaro with a wrong stream ID. Add the stream again (part 2), then start streaming again.',
  ),
  wrongKeyEnd: t('Your phone kept using a wrong stream ID. Add the stream again (part 2).'),
  nothing: t('Nothing arrived from your phone.'),
  hints: [
    t('The server, port and stream ID (or the address) must be pasted whole, no spaces at either end.'),
    t(
      "Start streaming in your app and make sure the phone has signal. If it can't connect, try the other connection: mobile data or Wi-Fi.",
    ),
    t('Made a new stream key? Add the stream again: the old one stopped working.'),
  ],
  changeIn: count => tp(count, '{count} thing to change in your app', '{count} things to change in your app'),
  setUp: t('Your phone is set up right.'),
  stopFix: t('Stop streaming in your app, change the settings above, then check again.'),
  stopLive: t('Go live on your platforms now, or stop streaming in your app and go live later.'),
  stop: t('Stop streaming in your app. The next time you start, you are live.'),
});

/**
 * Builds the sentences from the app's own entry. Those with `{who}` use its name as it stands;
 * those that go through `say` have a second version for the id 'other'.
 */
function appWording(ingest: Ingest): CheckWording {
  // An entry may lack either field name; the defaults keep `undefined` from reaching `t`.
  const { id, short, start, serverField = '', keyField = '' } = streamAppById(ingest.ingestApp);
  const who = t(short);
  const button = t(start);
  // The keys must match the placeholders: the named sentences say `{app}` where the rest say
  // `{who}`, though both get the same name.
  const fields = { app: who, serverField: t(serverField), keyField: t(keyField) };
  /** "Your streaming app" would be a strange name. */
  const say = (named: string, nameless: string) => (id === 'other' ? nameless : named);
  // Both versions given to `say` are translated before it picks one, so each needs all of its
  // values, also when it is then dropped.
  return {
    idle: t('Press the button, then {button} in {who}.', { button, who }),
    idleLive: t('The check reads the stream that {who} sends right now. Your platforms keep getting it.', {
      who,
    }),
    button: say(t("Check {app}'s settings", fields), t('Check my settings')),
    start: t('Now press {button} in {who}.', { button, who }),
    wrongKey: say(
      t(
        '{app} reached Sendaro with a wrong stream key. Go back to part 2, copy the stream key again and paste it into {keyField}, then go live again.',
        fields,
      ),
      t(
        'Your app reached Sendaro with a wrong stream key. Go back to part 2, copy the stream key again and paste it into {keyField}, then go live again.',
        fields,
      ),
    ),
    wrongKeyEnd: say(
      t('{app} kept using a wrong stream key. Go back to part 2 and copy the stream key again.', fields),
      t('Your app kept using a wrong stream key. Go back to part 2 and copy the stream key again.'),
    ),
    nothing: t('Nothing arrived from {who}.', { who }),
    hints: [
      t(
        'The server goes into {serverField} and the stream key into {keyField}, each pasted whole, no spaces at either end.',
        fields,
      ),
      t('Made a new stream key? The old one stopped working: paste the new one.'),
    ],
    changeIn: count =>
      tp(count, '{count} thing to change in {who}', '{count} things to change in {who}', { who }),
    setUp: say(t('{app} is set up right.', fields), t('Your app is set up right.')),
    stopFix: t('Stop streaming in {who}, change the settings above, then check again.', { who }),
    stopLive: t('Go live on your platforms now, or stop streaming in {who} and go live later.', { who }),
    stop: t('Stop streaming in {who}. The next time you press {button}, you are live.', { who, button }),
  };
}

/**
 * The source is asked about first: for a phone, `ingestApp` plays no part.
 */
export function checkWording(ingest: Ingest): CheckWording {
  if (ingest.ingestSource === 'phone') return phoneWording();
  // Goes by the id of the entry that was found, not by the raw `ingestApp`, so this choice and the
  // names in `appWording` rest on the same entry.
  return streamAppById(ingest.ingestApp).id === 'obs' ? obsWording() : appWording(ingest);
}

/** The names that the guides' sentences take. */
export function ingestWording({ ingestSource, ingestApp }: Ingest) {
  if (ingestSource === 'phone') {
    // `as const` keeps `kind` a union of 'phone', 'obs' and 'app' instead of a plain string, so
    // that callers can tell the cases apart by type.
    return { kind: 'phone' as const, who: t('your phone'), app: t('your app'), start: '' };
  }
  const { id, short, start } = streamAppById(ingestApp);
  // Each id but 'obs' counts as 'app', also 'other'.
  const kind = id === 'obs' ? ('obs' as const) : ('app' as const);
  // Here `who` and `app` are the same name, but for a phone they differ ("your phone", "your
  // app"). A sentence must therefore take the one it means.
  return { kind, who: t(short), app: t(short), start: t(start) };
}

/**
 * Other levels don't count: two items at 'warn' and one at 'fix' make a `fixCount` of 1, and a run
 * with warnings alone has passed. A setting that is wrong in two feeds counts twice.
 */
const isFix = ({ level }: ObsCheckItem) => level === 'fix';

/** Settings that a platform would refuse, over all that was read. */
export const fixCount = (run: Pick<ObsCheckRun, 'feeds'> | null | undefined) =>
  Object.values(run?.feeds ?? {}).flatMap(feed => ('items' in feed ? feed.items.filter(isFix) : [])).length;

/**
 * Without a run the state is `undefined`, which equals neither, so the answer is false.
 */
export const isCheckRunning = (run: Pick<ObsCheckRun, 'state'> | null | undefined) =>
  run?.state === 'waiting' || run?.state === 'checking';

/** What the last check that finished says; "" while none is there. */
export const obsCheckOutcome = (run: Pick<ObsCheckRun, 'state' | 'feeds'> | null | undefined) =>
  run?.state !== 'done' ? '' : fixCount(run) > 0 ? 'fixes' : 'passed';
