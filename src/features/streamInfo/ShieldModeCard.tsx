/*
 * Raises and lowers the Twitch chat lockdown and edits what it consists of. The options are
 * written to the settings as they change, and the button first waits for those writes, then asks
 * the server to switch. The card takes its state from the server's answer, and names in a toast
 * the steps that Twitch refused even though the request itself went through.
 */
import { Shield, ShieldOff } from 'lucide-react';
import { useState } from 'react';
import type { Settings } from '#shared/settings/index.ts';
import { DurationInput, Field, SectionCard, SwitchRow } from '../../components/controls/index.ts';
import { toast } from '../../components/layers/index.ts';
import { Slider } from '../../components/look/index.ts';
import { placeOf } from '../../components/nav/index.ts';
import { fillSlot } from '../../components/widgets/index.ts';
import { comma, msg, t } from '../../i18n/index.ts';
import { useAppWindow, useLive, useSetting } from '../../live/index.tsx';
import { usePanel } from '../../live/panel.ts';
import { apiPostWithToast, apiRequest } from '../../services/api.ts';
import { ConnectTwitch } from './ConnectTwitch.tsx';

/** What Twitch may refuse, as the app names it. */
const STEPS = [
  msg('clear chat'),
  msg('followers-only'),
  msg('slow mode'),
  msg('subs-only'),
  msg('emote-only'),
];

/** A channel's name may follow. */
function stepWords(refused: string) {
  // Only the known words at the start are translated, so whatever follows them stays: "slow mode"
  // plus a name keeps the name. Text that starts with no known step is returned as it came.
  const step = STEPS.find(name => refused.startsWith(name));
  return step ? refused.replace(step, t(step)) : refused;
}

/** Twitch's longest follower age: 90 days. */
const FOLLOWED_MOST_MIN = 129_600;

/**
 * Keeps no draft of its own: it reads and writes the same setting from which the card below
 * decides whether there is anything to activate.
 */
function Lockdown() {
  const { updateSetting } = useAppWindow();
  const shield = useSetting('shieldMode');
  // Merges into the newest value, not the one from this render, so two quick changes don't undo
  // each other.
  const change = (fields: Partial<Settings['shieldMode']>) =>
    updateSetting('shieldMode', newest => ({ ...newest, ...fields }));
  // The duration and interval appear only while their switch is on, but switching off changes just
  // the switch, so the number is there again later. Minutes are rounded to whole ones before
  // saving; the upper limit is 90 × 24 × 60 = 129,600.
  return (
    <>
      <SwitchRow
        label={t('Follower-only chat')}
        checked={shield.followerOnly}
        onChange={followerOnly => change({ followerOnly })}
      />
      {shield.followerOnly && (
        <Field
          label={t('Followed for at least')}
          hint={t(
            'Only people who have followed you at least this long can chat. Twitch allows up to 3 months.',
          )}
        >
          <DurationInput
            units={['minutes', 'hours', 'days']}
            min={1}
            max={FOLLOWED_MOST_MIN}
            minutes={shield.followerOnlyMinutes}
            onChange={minutes => change({ followerOnlyMinutes: Math.round(minutes) })}
          />
        </Field>
      )}
      <SwitchRow
        label={t('Slow mode')}
        checked={shield.slowMode}
        onChange={slowMode => change({ slowMode })}
      />
      {shield.slowMode && (
        <Slider
          label={t('Slow interval')}
          min={3}
          max={120}
          suffix={t('sec')}
          value={shield.slowSeconds}
          onChange={slowSeconds => change({ slowSeconds })}
        />
      )}
      <SwitchRow
        label={t('Sub-only chat')}
        checked={shield.subOnly}
        onChange={subOnly => change({ subOnly })}
      />
      <SwitchRow
        label={t('Emote-only chat')}
        checked={shield.emoteOnly}
        onChange={emoteOnly => change({ emoteOnly })}
      />
      <SwitchRow
        label={t('Clear chat on activation')}
        hint={t('Wipes existing messages so the wall of spam disappears.')}
        checked={shield.clearChat}
        onChange={clearChat => change({ clearChat })}
      />
    </>
  );
}

/** Locks Twitch chat down with one click, and puts it back. */
export function ShieldModeCard() {
  const { saved } = useAppWindow();
  const hasTwitch = useLive('twitchAuth', ({ connected }) => connected);
  // The first value is requested; after that, shieldMode frames replace it, so a shield switched
  // from elsewhere shows here too.
  const { value, set } = usePanel(() => apiRequest('GET /api/shield').then(({ active }) => active), {
    shieldMode: (_, { active }) => active,
  });
  const [isBusy, setBusy] = useState(false);
  // While the state is still unknown, the shield counts as down.
  const active = value === true;
  // Twitch is asked for only to raise the shield. One that is already up can still be lowered
  // without a connection.
  const needsTwitch = !hasTwitch && !active;
  const { followerOnly, slowMode, subOnly, emoteOnly, clearChat } = useSetting('shieldMode');
  // Likewise only matters while the shield is down: switching every option off during a lockdown
  // must not lock the button that ends it.
  const isEmpty = !active && ![followerOnly, slowMode, subOnly, emoteOnly, clearChat].includes(true);

  async function toggle() {
    // Set before the first wait, so the button is disabled for the saving as well as the request.
    setBusy(true);
    // The lockdown is what is saved.
    await saved();
    const answer = await apiPostWithToast('POST /api/shield', {
      body: { enabled: !active },
      failMessage: active ? t('Could not lower the shield') : t('Could not raise the shield'),
    });
    setBusy(false);
    // Without an answer the shown state stays as it was.
    if (!answer) return;
    // The server's word counts, not the opposite of what was shown before.
    set(answer.active);
    // An empty list of refusals joins to an empty string, which ends here without a toast.
    const list = answer.failed.map(stepWords).join(comma());
    if (!list) return;
    // Worded by the answer, because active still holds the value from before the click.
    toast.error(
      answer.active
        ? t('Shield is up, but Twitch refused: {list}. Reconnect Twitch if this keeps happening.', { list })
        : t('Shield is down, but Twitch refused: {list}. Reconnect Twitch if this keeps happening.', {
            list,
          }),
    );
  }

  // The icon shows what a click does, so a raised shield gets the crossed-out one.
  const Sign = active ? ShieldOff : Shield;
  return (
    <SectionCard
      title={t('Shield mode')}
      hint={t(
        'One-click chat lockdown for raids and hate waves. Your normal chat settings are saved and restored when you stand down.',
      )}
    >
      <div className="sd-line">
        <button
          type="button"
          className={active ? 'ui-btn-danger' : 'ui-btn'}
          disabled={isBusy || needsTwitch || isEmpty}
          aria-pressed={active}
          onClick={toggle}
        >
          <Sign size={16} aria-hidden="true" />
          {active ? t('Shield on: click to turn it off') : t('Activate shield mode')}
        </button>
        {needsTwitch && <ConnectTwitch />}
        {isEmpty && !needsTwitch && (
          <span className="sd-hint">{t('Choose below what it does. Now it would do nothing.')}</span>
        )}
      </div>
      <span className="ui-label">{t('When activated, apply:')}</span>
      <Lockdown />
      {placeOf('triggers') && (
        <p className="sd-hint">
          {fillSlot(
            t(
              'Also an action ({x}): put it on a Stream Deck button, or run it by itself when someone raids you.',
            ),
            <b>{t('Shield: Chat lockdown')}</b>,
          )}
        </p>
      )}
    </SectionCard>
  );
}
