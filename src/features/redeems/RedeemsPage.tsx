/*
 * Shows the channel point rewards of the connected Twitch account beside the queue of redemptions.
 * The page holds both answers, so one refresh can renew them together, and it hands the queue its
 * answer to draw. A single state says which editor is open. When the rewards request is refused
 * for want of a sign-in, a card that leads to the platforms takes the place of the whole page.
 */
import './redeems.css';
import { Plus, RefreshCw } from 'lucide-react';
import { useEffect, useState } from 'react';
import { verbatim } from '#shared/msg.ts';
import { own } from '#shared/settings/rules.ts';
import { IconButton, SectionCard } from '../../components/controls/index.ts';
import { Collapse } from '../../components/motion/index.ts';
import { Sample } from '../../components/page/index.ts';
import { openTwitch, RefusalNotice } from '../../components/rewards/index.ts';
import { t } from '../../i18n/index.ts';
import { useFrame, useLive } from '../../live/index.tsx';
import { ApiError, apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { usePoll } from '../../services/usePoll.ts';
import { askQueue, RedemptionQueue } from './RedemptionQueue.tsx';
import { RewardEditor } from './RewardEditor.tsx';
import { ForeignReward, RewardRow } from './RewardRow.tsx';

/**
 * Used only while a sign-in is missing.
 */
const POLL_MS = 15_000;
/** In place of a reward's id: the editor of a new one is open. */
const NEW = 'new';

/**
 * Tells a missing sign-in from other failures by the `needs` field in the data of the refusal.
 * Anything else, such as a failed connection, leaves the page standing with a notice above the
 * lists.
 */
const needsSignIn = (error: Error | null) => error instanceof ApiError && Boolean(own(error.data, 'needs'));

/**
 * Made-up rewards for an empty page. They leave out the paused and enabled flags, which the row
 * reads as neither paused nor disabled, so no status pill appears.
 */
const SAMPLES = [
  { id: '1', title: verbatim('Hydrate'), cost: 200 },
  { id: '2', title: verbatim('Pick the next game'), cost: 5000 },
  { id: '3', title: verbatim('Song request'), cost: 800 },
  { id: '4', title: verbatim('Say it in another language'), cost: 350 },
  { id: '5', title: verbatim('Play it upside down'), cost: 3000 },
  { id: '6', title: verbatim('Name the next character'), cost: 1500 },
];

/**
 * Drawn as foreign rewards because those rows have no switch, editor or delete button that could
 * send a request for a made-up id.
 */
const SampleRewards = () => (
  <Sample>
    <ul className="sd-list">
      {SAMPLES.map(reward => (
        <ForeignReward key={reward.id} reward={reward} />
      ))}
    </ul>
  </Sample>
);

const SignInFirst = () => (
  <>
    <SectionCard title={t('Connect Twitch to use redeems')}>
      <p className="sd-hint">
        {t(
          'Then you can create channel point rewards here, use them in Actions, and complete or refund redemptions.',
        )}
      </p>
      <button type="button" className="ui-btn" onClick={openTwitch}>
        {t('Open Platforms')}
      </button>
    </SectionCard>
    <SampleRewards />
  </>
);

/** Channel-point rewards, and what viewers redeemed of them. */
export default function RedeemsPage() {
  const rewards = useAnswer(() => apiRequest('GET /api/twitch/rewards'));
  // Held here and not in the queue's own component, so that refresh can reach it.
  const queue = useAnswer(askQueue);
  // The id of the reward being edited, NEW, or null when no editor is open. One value for all of
  // them means that opening one closes the other.
  const [open, setOpen] = useState<string | null>(null);
  // `change` edits the answer already held. A row uses it to show a reward as paused before Twitch
  // has answered.
  const { value, error, isAsking, ask, change } = rewards;
  const isSignedOut = needsSignIn(error);
  const hasTwitch = useLive('twitchAuth', ({ connected }) => connected);
  // biome-ignore lint/correctness/useExhaustiveDependencies: another sign-in has other rewards.
  useEffect(() => void ask(), [ask, hasTwitch]);
  useFrame('hello', ask);
  // While signed out the page keeps asking every 15 seconds, so it can leave the sign-in card
  // without a reload. Once a request is no longer refused for that reason, the interval becomes
  // null.
  usePoll(ask, isSignedOut ? POLL_MS : null);
  // Has to stay below the hooks: React needs the same hooks in the same order on each render.
  if (isSignedOut) return <SignInFirst />;

  // Both lists are empty until the first answer, so the code below needs no null checks. Whether
  // an answer has come is read from `value` itself.
  const { manageable = [], all = [] } = value ?? {};
  // `all` may include the manageable ones too. With 1, 2 and 3 in `all` and 2 manageable, 1 and 3
  // are left, and no reward is listed twice.
  const elsewhere = all.filter(({ id }) => !manageable.some(one => one.id === id));
  // The open row closes; any other one takes its place.
  const toggle = (id: string) => setOpen(open === id ? null : id);
  // The queue is asked as well, because its answer counts the rewards that use or skip the request
  // queue, and a changed reward can shift those counts.
  function refresh() {
    void ask();
    void queue.ask();
  }

  // With no manageable rewards, the hint shows only if there is no error and the editor for a new
  // reward is closed. It reads as loading until an answer is there, and the samples join it only
  // when there are no rewards from elsewhere either.
  return (
    <div className="panel-columns roomy">
      <div className="at-right">
        <RedemptionQueue queue={queue} />
      </div>
      <div className="redeems">
        <header className="sd-line redeems-head">
          <h2>{t('Channel point rewards')}</h2>
          <button type="button" className="ui-btn" onClick={() => setOpen(NEW)}>
            <Plus size={14} aria-hidden="true" />
            {t('New reward')}
          </button>
          <IconButton
            title={t('Refresh from Twitch')}
            disabled={isAsking}
            data-turning={isAsking || undefined}
            onClick={refresh}
            icon={RefreshCw}
            iconSize={15}
          />
        </header>
        {error && <RefusalNotice error={error} onRetry={ask} isBusy={isAsking} />}
        <Collapse show={open === NEW}>
          <SectionCard title={t('New reward')}>
            <RewardEditor
              onCancel={() => setOpen(null)}
              onSaved={() => {
                setOpen(null);
                // The saved reward is not added by hand: it appears once Twitch is asked again.
                refresh();
              }}
            />
          </SectionCard>
        </Collapse>
        {manageable.length > 0 ? (
          <section>
            <h3>
              {t('Made in Sendaro')} <span className="redeems-count">{manageable.length}</span>
            </h3>
            <ul className="sd-list" data-usage-ignore>
              {manageable.map(reward => (
                <RewardRow
                  key={reward.id}
                  reward={reward}
                  isOpen={open === reward.id}
                  onToggle={() => toggle(reward.id)}
                  onChanged={refresh}
                  onPaused={is_paused =>
                    change(now => ({
                      ...now,
                      manageable: now.manageable.map(one =>
                        one.id === reward.id ? { ...one, is_paused } : one,
                      ),
                    }))
                  }
                />
              ))}
            </ul>
          </section>
        ) : (
          !error &&
          open !== NEW && (
            <>
              <p className="sd-hint sd-empty">
                {value
                  ? t('No rewards made in Sendaro yet. Use New reward to make one.')
                  : t('Loading rewards from Twitch…')}
              </p>
              {value && elsewhere.length === 0 && <SampleRewards />}
            </>
          )
        )}
        {elsewhere.length > 0 && (
          <section>
            <h3>
              {t('Made elsewhere')} <span className="redeems-count">{elsewhere.length}</span>
            </h3>
            <p className="sd-hint">{t('Made on Twitch or in another app: only that app can change them.')}</p>
            <ul className="sd-list" data-usage-ignore>
              {elsewhere.map(reward => (
                <ForeignReward key={reward.id} reward={reward} />
              ))}
            </ul>
          </section>
        )}
      </div>
    </div>
  );
}
