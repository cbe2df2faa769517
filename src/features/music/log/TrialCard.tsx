/*
 * Lets the streamer try a song request as a made-up viewer, either against the rules alone or
 * through the whole path with search and queue. The form edits one viewer object, and both buttons
 * send that object as the request body. They share run, which waits for the settings to be saved,
 * then stores a single result. The shape of that result decides whether the rule steps, the fired
 * events or an error message appear below the buttons.
 */
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import type { PretendViewer } from '#shared/contract/music.ts';
import { verbatim } from '#shared/msg.ts';
import { platformIds, platformLabel } from '#shared/platforms/list.ts';
import { AutoGrid, Field, Notice, SectionCard, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useMusic } from '../useMusic.ts';
import { Advice } from './Advice.tsx';
import { detailsOf } from './details.ts';
import { KindPill } from './kinds.tsx';
import { MatchCard } from './MatchCard.tsx';

type DryRun = Answer<'POST /api/music/simulate'>;
type FullTest = Answer<'POST /api/music/simulate-play'>;
/**
 * The one key that is present tells the three outcomes apart, and the card checks for it with
 * "in". Since one state holds them all, a new outcome replaces the old one, whichever button it
 * came from.
 */
type Result = { dryRun: DryRun } | { fullTest: FullTest } | { error: string };

const KNOWN = platformIds({ kind: 'streaming', feature: 'events' });
const FIRST = ['tiktok', 'twitch', 'kick', 'youtube'];
/**
 * The four in FIRST lead in their given order, and the other known platforms follow in theirs. The
 * filter keeps an id that is in both lists from being offered twice.
 */
const PLATFORMS = [...FIRST, ...KNOWN.filter(id => !FIRST.includes(id))];

/**
 * Besides filling the form at the start, this object gives set its type: a new form field has to
 * be added here before set accepts it.
 */
const START = {
  user: verbatim('SampleViewer'),
  platform: 'tiktok',
  role: 'viewer',
  isFollower: false,
  isSubscriber: false,
  isModerator: false,
  query: verbatim('Africa Toto'),
} satisfies PretendViewer & { query: string };

/** Shown by the card above the list. */
const ON_CARD = new Set(['albumArt', 'spotifyUrl', 'trackId', 'uri', 'durationMs', 'explicit']);

/**
 * The labels serve as React keys, so they have to differ within one answer. A passed step gets
 * undefined for data-failed, which leaves the attribute out altogether.
 */
const Steps = ({ allowed, deniedBy, steps }: DryRun) => (
  <>
    <Notice icon={null} tone={allowed ? 'success' : 'attention'}>
      {allowed ? t('✓ Allowed: would queue') : t('✕ Denied: {reason}', { reason: deniedBy ?? '' })}
    </Notice>
    <ol className="music-steps">
      {steps.map(({ label, pass, detail }) => (
        <li key={label} data-failed={!pass || undefined}>
          {pass ? '✓' : '✕'} {label}
          {detail && <code>{detail}</code>}
        </li>
      ))}
    </ol>
  </>
);

function Events({ commandText, eventsFired }: FullTest) {
  // Only the first queued event gets a card. When no song was queued there is no match, and the
  // list below has to explain the outcome.
  const match = eventsFired.find(({ kind }) => kind === 'queued');
  return (
    <>
      <p className="sd-hint">
        {t('Sent:')} <code>{commandText}</code>
      </p>
      {eventsFired.length === 0 && (
        <Notice tone="warning">
          {t(
            'The command was read, but nothing happened in Music. Usually the command name is different, that platform is off, or Music is switched off. Check Current state above.',
          )}
        </Notice>
      )}
      {match && <MatchCard vars={match.vars} />}
      <ul className="sd-list">
        {eventsFired.map(({ id, kind, vars }) => {
          // Leaves out the names in ON_CARD for every event, even when no card is drawn. Only the
          // text line gets this shortened copy, with each value cut to 50; MatchCard and Advice
          // still receive the full vars.
          const rest = Object.fromEntries(Object.entries(vars).filter(([name]) => !ON_CARD.has(name)));
          return (
            <li key={id} className="sd-line">
              <KindPill kind={kind} />
              <span className="sd-hint" translate="no">
                {detailsOf(rest, 50).join(' · ')}
              </span>
              <Advice kind={kind} vars={vars} />
            </li>
          );
        })}
      </ul>
    </>
  );
}

/** Tries a request without a viewer. */
export function TrialCard() {
  const { saved } = useMusic();
  const [viewer, setViewer] = useState(START);
  const [isBusy, setBusy] = useState(false);
  const [result, setResult] = useState<Result | null>(null);
  // Merges into the viewer of the current render, so fields that change together belong in one
  // call: a second call in the same handler would start from the old viewer and undo the first.
  const set = (fields: Partial<typeof START>) => setViewer({ ...viewer, ...fields });

  // Takes a function and not a promise, so that the request starts only after saved() has come
  // back truthy. Otherwise the server could judge by older settings than the pages show. When
  // saved() gives a falsy value, nothing is sent and the previous result stays in view.
  async function run(trial: () => Promise<Result>) {
    // Disables both buttons, so a second trial can't start while one is under way. A failing trial
    // is turned into an error result below, and so still reaches the line that enables them again.
    setBusy(true);
    // By the rules as they stand on the pages.
    if (await saved()) setResult(await trial().catch((error: Error) => ({ error: error.message })));
    setBusy(false);
  }
  // Wraps the answer under its own key, which is how the card later knows to draw the steps and
  // not the events.
  const dryRun = () =>
    run(async () => ({ dryRun: await apiRequest('POST /api/music/simulate', { body: viewer }) }));
  const fullTest = () =>
    run(async () => ({ fullTest: await apiRequest('POST /api/music/simulate-play', { body: viewer }) }));

  // One toggle button per flag. The name serves both to read the pressed state and, as a computed
  // key, to write its opposite, so each flag changes without touching the other two.
  const flag = (name: 'isFollower' | 'isSubscriber' | 'isModerator', label: string, hint?: string) => (
    <button
      type="button"
      className="sd-chip"
      aria-pressed={viewer[name]}
      title={hint}
      onClick={() => set({ [name]: !viewer[name] })}
    >
      {label}
    </button>
  );
  return (
    <SectionCard title={t('Simulate a !play request')}>
      <p className="sd-hint">
        <b>{t('Dry run:')}</b>{' '}
        {t('checks every rule without asking Spotify (instant, try it as often as you like).')}
        <br />
        <b>{t('Full test:')}</b>{' '}
        {t(
          'sends it like a real chat message: it really searches and really adds the song to the queue. The result shows in the Event log.',
        )}
      </p>
      <Field label={t('Song (what the viewer types after !play)')} hint={t('Only used by Full test.')}>
        <input
          className="ui-input"
          value={viewer.query}
          onChange={({ target }) => set({ query: target.value })}
        />
      </Field>
      <AutoGrid minColWidth={180}>
        <Field label={t('User')}>
          <input
            className="ui-input"
            value={viewer.user}
            onChange={({ target }) => set({ user: target.value })}
          />
        </Field>
        <Field label={t('Platform')}>
          <SelectMenu
            size="md"
            value={viewer.platform}
            options={PLATFORMS.map(id => ({ value: id, label: platformLabel(id) }))}
            onChange={platform => set({ platform })}
          />
        </Field>
        <Field label={t('Role')}>
          <SelectMenu
            size="md"
            value={viewer.role}
            options={[
              { value: 'viewer', label: t('Viewer (normal)') },
              { value: 'broadcaster', label: t('Broadcaster (skips every rule)') },
            ]}
            onChange={role => set({ role })}
          />
        </Field>
      </AutoGrid>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a look of its own. */}
      <div role="group" aria-label={t('Role flags')} className="sd-line">
        {flag(
          'isFollower',
          t('Follower'),
          t("On TikTok this only counts if the viewer tapped Follow before joining. Most don't."),
        )}
        {flag('isSubscriber', t('Subscriber'))}
        {flag('isModerator', t('Moderator'))}
      </div>
      <div className="sd-line">
        <button type="button" className="ui-btn-secondary" disabled={isBusy} onClick={dryRun}>
          {t('Dry run (rules only)')}
        </button>
        <button type="button" className="ui-btn" disabled={isBusy || !viewer.query.trim()} onClick={fullTest}>
          {t('Full test (queue on Spotify)')}
        </button>
        {isBusy && <span className="sd-hint">{t('Running…')}</span>}
      </div>
      <div className="sd-stack" role="status" data-usage-ignore>
        {result && 'error' in result && <Notice tone="attention">{result.error}</Notice>}
        {result && 'dryRun' in result && <Steps {...result.dryRun} />}
        {result && 'fullTest' in result && <Events {...result.fullTest} />}
      </div>
    </SectionCard>
  );
}
