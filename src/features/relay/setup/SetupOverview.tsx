/*
 * Sums up the whole setup in one sentence and a row for each part, with a button that leads to
 * where it can be changed. SetupOverview takes the status from the relay, setupFacts boils it down
 * to a few answers, summaryOf makes the sentence from them and Rows draws the parts. Both work
 * from the same facts, so the sentence and the rows agree. When the relay can't be reached, rows
 * that are still known are dimmed and most of their judgements are withheld.
 */
import './overview.css';
import { Cloud, FlaskConical, type LucideIcon, Monitor, Radio, Shapes, Smartphone } from 'lucide-react';
import type { ReactNode } from 'react';
import type { FullRelayStatus } from '#shared/contract/relay.ts';
import type { RelayCheckItem } from '#shared/relay/rules/index.ts';
import { streamAppById } from '#shared/streamApps/index.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { useObsLink } from '../../../live/obsLink.ts';
import { isRemoteMode } from '../../../services/address.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { destinationName } from '../destinations/destinationName.ts';
import { useReadiness } from '../state/useReadiness.ts';
import type { RelayState } from '../state/useRelay.ts';
import { ToolsDownloadBanner } from '../ToolsDownloadBanner.tsx';
import { TurnOn } from '../TurnOn.tsx';
import { needsOf } from '../wording/needs.ts';
import { SetupFooter, SetupFrame, SetupHeader } from './frame/index.ts';
import { isAppConnected, keptCheck } from './knownSource.ts';
import { placesOf } from './pieces/index.ts';
import { ingestWording } from './sourceNames.ts';
import { fixCount, obsCheckOutcome } from './test/index.ts';

/** What a guide is opened for. */
export type SetupPart = 'platforms' | 'app' | 'update' | 'test';

/** More would push the button off its line. */
const MOST_CHIPS = 4;

interface RowProps {
  icon: LucideIcon;
  hue: 'violet' | 'orange' | 'blue' | 'green';
  label: string;
  value: ReactNode;
  /**
   * Null leaves the space beside the value empty, but the element stays. A text without a tone is
   * plain information, neither good nor bad.
   */
  side?: { text: string; tone?: 'ok' | 'warn' } | null;
  isWrong?: boolean;
  isDim: boolean;
  /**
   * name is the label for screen readers, for buttons whose text says too little by itself:
   * several rows have one that reads just "Change".
   */
  button: { text: string; name?: string; isMain?: boolean; disabled?: boolean; onClick: () => void };
}

/**
 * The marks become undefined instead of false, since React would write data-wrong="false" and a
 * style that asks only for the attribute would still match. In remote mode no row has a button,
 * because the setup can't be changed from there.
 */
const OverviewRow = ({ icon: Icon, hue, label, value, side, isWrong = false, isDim, button }: RowProps) => (
  <li className="setup-row" data-wrong={isWrong || undefined} data-dim={isDim || undefined}>
    <span className="setup-icon" data-hue={hue}>
      <Icon size={18} aria-hidden="true" />
    </span>
    <div>
      <span className="sd-hint">{label}</span>
      <div className="setup-value">{value}</div>
    </div>
    <span className="setup-side" data-tone={side?.tone}>
      {side?.text}
    </span>
    {!isRemoteMode && (
      <button
        type="button"
        className={`${button.isMain ? 'ui-btn' : 'ui-btn-secondary'} ui-btn-sm`}
        aria-label={button.name}
        disabled={button.disabled}
        onClick={button.onClick}
      >
        {button.text}
      </button>
    )}
  </li>
);

/** `checked`: what the check before a stream has found. `refuses`: OBS wants another password than the app has. */
function setupFacts(status: FullRelayStatus, checked: readonly RelayCheckItem[], refuses: boolean) {
  const places = placesOf(status);
  const { kind, app, start } = ingestWording(status);
  // Home too calls an OBS ready that sends here, before its first stream.
  const isHere = status.where === 'pc' && kind === 'obs';
  // OBS counts as connected once it points here, even if nothing has been streamed yet. This holds
  // only for OBS with the relay on this PC.
  const isPointed = isHere && status.obsPointed;
  // What OBS told before may have changed since, and it can't say when a stream is over.
  const isRefused = isHere && refuses;
  // A refused password beats both signs of a connection: with obsPointed true and refuses true the
  // result is still false.
  const isConnected = !isRefused && (isPointed || isAppConnected(status));
  // Needs an explicit false: if it isn't known whether OBS is open, it isn't called closed.
  const isClosed = isHere && !status.obsConnected && status.obsOpen === false;
  const { installed, outdated } = status.obsPlugin;
  const isPluginOld = kind === 'obs' && installed === true && outdated;
  // The outcome in the present status goes first. Only without one is the kept check looked up, so
  // an older result can't cover a newer one.
  const run = obsCheckOutcome(status.obsCheck);
  const kept = run ? null : keptCheck(status);
  const fixes = kept?.fixes ?? (run ? fixCount(status.obsCheck) : 0);
  // A kept check has no outcome of its own, so it is read from the count: 2 fixes give "fixes", 0
  // give "passed". With neither a run nor a kept check this stays empty, which means not tested
  // yet.
  const lastTest = kept ? (fixes > 0 ? 'fixes' : 'passed') : run;
  /** There may be some that are all turned off. */
  const isSeen = places.some(({ enabled }) => enabled);
  // Counts parts and not single faults, so it runs from 0 to 3. All platforms off, an app that
  // isn't connected and a test with 5 fixes make 3. An old plugin and a missing connection share
  // one row and count once.
  const open = [!isSeen, !isConnected || isPluginOld, fixes > 0].filter(Boolean).length;
  /** What no row tells of. That OBS is closed is no fault of the setup. */
  const need = needsOf(status)[0] ?? checked.find(({ level, id }) => level === 'fix' && id !== 'obs');
  return {
    places,
    isSeen,
    kind,
    app,
    start,
    isRefused,
    isConnected,
    isClosed,
    isPluginOld,
    lastTest,
    fixes,
    open,
    need,
  };
}
/**
 * Taken from what setupFacts returns, so a fact added there reaches the summary and the rows
 * without a second list to keep up.
 */
type Facts = ReturnType<typeof setupFacts>;

/**
 * The order decides which message wins: the test's fixes if they are all there is, then the number
 * of open things, then a single need, and only then that everything is set.
 */
function summaryOf({ open, fixes, kind, lastTest, app, start, need }: Facts) {
  // With open at 1 and fixes above 0, the test is the one open part, so the text can give its
  // number. If the platforms are off as well, open is 2 and the general count below is used.
  if (open === 1 && fixes > 0) {
    const text = tp(
      fixes,
      'Your last test found {count} setting to fix.',
      'Your last test found {count} settings to fix.',
    );
    return { tone: 'warning', text };
  }
  // The tools have a notice of their own.
  const things = open + (need?.id === 'tools' ? 1 : 0);
  // With open at 0 and a need for the tools this is 1, and the text reads "One thing needs a
  // look."
  if (things > 0) {
    return { tone: 'warning', text: tp(things, 'One thing needs a look.', '{count} things need a look.') };
  }
  // Reached only when nothing is counted above, so the need here is never the one for the tools.
  if (need) return { tone: 'warning', text: need.title };
  const words = kind === 'phone' ? { start: t('Start'), app: t("your phone's app") } : { start, app };
  // A phone has no row for a private test, so it isn't asked to try one and gets the success tone
  // at once. The others get that only after a test; until then the light has no tone.
  return kind !== 'phone' && !lastTest
    ? { tone: '', text: t('Everything is set. Try a private test first, or press {start} in {app}.', words) }
    : { tone: 'success', text: t("Everything is set. Press {start} in {app} when you're ready.", words) };
}

const offlineText = (isCloud: boolean) =>
  isCloud
    ? t("Not checked: the app can't reach Sendaro Cloud right now.")
    : t("Not checked: the app can't reach its streaming part on this PC right now.");

/**
 * Six places give four chips and "+2 more". Places that are turned off are shown too, only marked
 * as such.
 */
const Chips = ({ places }: Pick<Facts, 'places'>) =>
  places.length === 0 ? (
    t('None yet')
  ) : (
    <ul className="setup-chips">
      {places.slice(0, MOST_CHIPS).map(place => (
        <li key={place.id} data-off={!place.enabled || undefined}>
          <PlatformMark platform={place.platform} label={t(place.label)} size={20} />
          {destinationName(place)}
        </li>
      ))}
      {places.length > MOST_CHIPS && (
        <li data-off>{t('+{count} more', { count: places.length - MOST_CHIPS })}</li>
      )}
    </ul>
  );

interface RowsProps {
  status: FullRelayStatus;
  facts: Facts;
  isCloud: boolean;
  isOffline: boolean;
  onOpen: (part: SetupPart) => void;
  onSentFrom: () => void;
}

function Rows({ status, facts, isCloud, isOffline, onOpen, onSentFrom }: RowsProps) {
  const { places, isSeen, kind, isRefused, isConnected, isClosed, isPluginOld, lastTest, fixes } = facts;
  const off = places.filter(({ enabled }) => !enabled).length;
  const { name, id } = streamAppById(status.ingestApp);
  // Phones are named by kind, before the app is looked at. An app listed as "other" gets a
  // translated text instead of its name.
  const appName = kind === 'phone' ? t('A phone') : id === 'other' ? t('Another app') : name;
  const row = { isDim: isOffline };
  // Offline the status may be out of date, so a remark such as "Connected" is dropped instead of
  // shown as if it were still true.
  const known = <Side extends RowProps['side']>(side: Side) => (isOffline ? null : side);
  // Shared by the rows for platforms and app. The button for where the stream is sent from isn't
  // built from it and stays usable offline, so the streamer can still switch away from a place
  // that can't be reached.
  const change = { text: t('Change'), disabled: isOffline };
  // In the app row an old plugin comes before the connection, in the remark and on the button
  // alike, so "Update" shows even if OBS is connected. Being closed is mentioned only for a
  // connected OBS and doesn't mark the row as wrong.
  return (
    <ul className="setup-rows">
      <OverviewRow
        {...row}
        icon={Radio}
        hue="violet"
        label={t('Platforms')}
        value={<Chips places={places} />}
        side={known(
          places.length === 0
            ? { text: t('Nobody sees your stream yet'), tone: 'warn' }
            : !isSeen
              ? { text: t('All turned off'), tone: 'warn' }
              : off > 0
                ? { text: tp(off, '{count} turned off', '{count} turned off') }
                : null,
        )}
        isWrong={!isOffline && !isSeen}
        button={{
          ...(places.length === 0 && !isOffline
            ? { text: t('Add a platform'), isMain: true }
            : { ...change, name: t('Change platforms') }),
          onClick: () => onOpen('platforms'),
        }}
      />
      <OverviewRow
        {...row}
        icon={kind === 'phone' ? Smartphone : kind === 'obs' ? Monitor : Shapes}
        hue="orange"
        label={t('You stream with')}
        value={appName}
        side={known(
          isPluginOld
            ? { text: t('Plugin update ready'), tone: 'warn' }
            : isConnected
              ? isClosed
                ? { text: t('Not open yet') }
                : { text: t('Connected'), tone: 'ok' }
              : { text: isRefused ? t('Not connected') : t('Not connected yet'), tone: 'warn' },
        )}
        isWrong={!isOffline && (isPluginOld || !isConnected)}
        button={
          !isOffline && isPluginOld
            ? { text: t('Update'), isMain: true, onClick: () => onOpen('update') }
            : !isOffline && !isConnected
              ? {
                  text: t('Connect'),
                  isMain: true,
                  // A refused password isn't solved by connecting again, so this leads to the
                  // password field's place in the OBS settings and not to the guide.
                  onClick: () => (isRefused ? openTab('triggers', 'OBS', 'Password') : onOpen('app')),
                }
              : { ...change, name: t('Change what you stream with'), onClick: () => onOpen('app') }
        }
      />
      <OverviewRow
        {...row}
        icon={isCloud ? Cloud : Monitor}
        hue="blue"
        label={t('Sent from')}
        value={isCloud ? 'Sendaro Cloud' : t('This PC')}
        side={isCloud ? null : { text: t('Your internet uploads one copy per platform') }}
        button={{ text: t('Change'), name: t("Change where it's sent from"), onClick: onSentFrom }}
      />
      {kind !== 'phone' && (
        <OverviewRow
          {...row}
          icon={FlaskConical}
          hue="green"
          label={t('Last private test')}
          value={
            lastTest === 'passed'
              ? t('Passed')
              : fixes > 0
                ? tp(fixes, '{count} setting to fix', '{count} settings to fix')
                : t('Not done yet')
          }
          side={known(
            lastTest === 'passed'
              ? { text: t('Your settings look right'), tone: 'ok' }
              : fixes > 0
                ? { text: t('Works, could look better'), tone: 'warn' }
                : null,
          )}
          isWrong={!isOffline && fixes > 0}
          button={{
            text: fixes > 0 ? t('Fix it') : lastTest ? t('Test again') : t('Test it'),
            isMain: !isOffline && (fixes > 0 || !lastTest),
            disabled: isOffline,
            onClick: () => onOpen('test'),
          }}
        />
      )}
    </ul>
  );
}

/**
 * Empty rows in the shape of the real ones, so the page doesn't jump when the status comes. The
 * label and aria-busy tell a screen reader what the empty marks can't.
 */
const Loading = () => (
  <ul className="setup-rows" aria-busy="true" aria-label={t('Loading your setup')}>
    {[1, 2, 3, 4].map(row => (
      <li key={row} className="setup-row setup-empty">
        <i />
        <div>
          <i />
          <i />
        </div>
        <i />
      </li>
    ))}
  </ul>
);

interface SetupOverviewProps extends Pick<RowsProps, 'onOpen' | 'onSentFrom'> {
  relay: RelayState;
  onClose?: () => void;
}

/** All of the setup at a glance, with the way to each part of it. */
export function SetupOverview({ relay, onClose, onOpen, onSentFrom }: SetupOverviewProps) {
  const { status, settings, isCloud, isOffline } = relay;
  const { check, error } = useReadiness(relay);
  const refuses = useObsLink().kind === 'password';
  // Stays empty until there is a status. The check may answer later: until then its list is empty,
  // and the facts rest on the status alone.
  const facts = status && setupFacts(status, check?.items ?? [], refuses);
  /** All is set up, and still nobody would see the stream. */
  const isOff = !isOffline && facts?.open === 0 && !settings.enabled;
  const found = facts && summaryOf(facts);
  // Before the check has answered, nobody knows that all is well.
  const isKnown = check || error || found?.tone === 'warning';
  // Offline goes first, since nothing else can be vouched for then. That Sendaro is off is said
  // only if open is 0; otherwise the open things are named first. A warning shows without waiting
  // for the check, but "Everything is set" has to wait, as the check may still find something.
  const summary = isOffline
    ? { tone: 'muted', text: offlineText(isCloud) }
    : isOff
      ? { tone: 'warning', text: t('Sendaro is off, so no platform gets your stream') }
      : found && isKnown
        ? found
        : { tone: 'muted', text: t('Loading…') };
  // Without facts the empty rows stand for loading, but not offline: there the sentence above
  // already says that nothing could be checked, and no rows are drawn.
  return (
    <SetupFrame
      id="setup-overview"
      label={t('Your setup')}
      head={<SetupHeader big title={t('Your setup')} />}
      footer={
        onClose && (
          <SetupFooter
            hint={
              isRemoteMode
                ? t("Change this in the Sendaro app on your PC: it can't be changed from the website.")
                : t('Changes save as you make them.')
            }
          >
            <button type="button" className="ui-btn" onClick={onClose}>
              {t('Done')}
            </button>
          </SetupFooter>
        )
      }
    >
      <p className="setup-summary" role="status">
        <span className="relay-light" data-tone={summary.tone} />
        {summary.text}
        {isOff && !isRemoteMode && <TurnOn relay={relay} />}
      </p>
      {status?.enabled && !isOffline && <ToolsDownloadBanner status={status} />}
      {facts ? (
        <Rows
          status={status}
          facts={facts}
          isCloud={isCloud}
          isOffline={isOffline}
          onOpen={onOpen}
          onSentFrom={onSentFrom}
        />
      ) : (
        !isOffline && <Loading />
      )}
    </SetupFrame>
  );
}
