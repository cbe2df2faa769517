/*
 * Draws the event settings that are offered for Global: how alerts appear, which redeems and users
 * are hidden, whether viewer joins show, and a way to clear the chat. Most cards read a setting
 * through a hook and write it back with `updateSetting`. Two of them also call the app's server,
 * for a test join and for clearing, and the test join waits for pending settings first.
 */
import {
  CollapsibleCard,
  CopyButton,
  Field,
  onOff,
  SectionCard,
} from '../../../../components/controls/index.ts';
import { Collapse } from '../../../../components/motion/index.ts';
import { sendTest } from '../../../../components/testMode/index.ts';
import { t } from '../../../../i18n/index.ts';
import { useAppWindow, useLive, useLookSetting, useSetting } from '../../../../live/index.tsx';
import { PC_ORIGIN } from '../../../../services/address.ts';
import { postJson } from '../../../../services/api.ts';
import { useChatFields } from '../chatFields.ts';
import { HiddenRedeemTitles } from '../HiddenRedeemTitles.tsx';

function Alerts() {
  const { slider, toggle, choice } = useChatFields();
  // Read separately from the choice control because the duration only matters where the banner is
  // drawn: the slider is shown for 'overlay' and 'both', and folded away for 'inline'.
  const mode = useLookSetting('eventDisplayMode');
  return (
    <SectionCard title={t('Alerts')}>
      {toggle('showAlerts', t('Show alerts'))}
      {choice(
        'eventDisplayMode',
        t('Display mode'),
        [
          { value: 'inline', label: t('Inline') },
          { value: 'overlay', label: t('Overlay') },
          { value: 'both', label: t('Both') },
        ],
        t(
          'Inline shows events among the chat lines, Overlay in a banner above the chat. Both are in the chat overlay: no other source is needed.',
        ),
      )}
      <Collapse show={mode === 'overlay' || mode === 'both'}>
        {slider('alertDuration', t('Overlay duration'), 2000, 15000, {
          step: 500,
          suffix: 'ms',
          hint: t('How long an event stays in the banner above the chat'),
        })}
      </Collapse>
    </SectionCard>
  );
}

/**
 * Two settings feed this card: `redeemHiddenTitles` is the list being edited, while
 * `redeemTitlesSeen` is only read, to offer suggestions.
 */
function HiddenRedeems() {
  const { updateSetting } = useAppWindow();
  return (
    <HiddenRedeemTitles
      card="eventsRedeems"
      title={t('Hide redeems: Chat overlay')}
      hint={t(
        "Type the exact title of any Twitch channel-point redeem you want hidden from the chat overlay. Match is case-insensitive but the title must match exactly. Independent from the Chat Window's own list (Chat Window → Filters).",
      )}
      hidden={useSetting('redeemHiddenTitles')}
      suggestions={useSetting('redeemTitlesSeen')}
      onChange={titles => updateSetting('redeemHiddenTitles', titles)}
    />
  );
}

function MutedUsers() {
  // Joining makes a string, which compares by content, where a new array would differ on each run.
  // Messages from Bob, Ann and Bob give "Ann\nBob": empty names are dropped, the Set removes
  // repeats, and sorting keeps the order from depending on who wrote first. It is split again for
  // the suggestions below.
  const { updateSetting } = useAppWindow();
  // As one text, which is the same until somebody new writes.
  const users = useLive('chat', chat =>
    [...new Set(chat.map(({ user }) => user).filter(Boolean))].sort().join('\n'),
  );
  return (
    <HiddenRedeemTitles
      card="eventsMuted"
      title={t('Mute users: Chat overlay')}
      hint={t(
        'Drop messages from these accounts before they hit the overlay. Use for bot accounts (Streamlabs, StreamElements, Nightbot, your own !play bot) that would otherwise spam command-confirmation messages into the chat. Case-insensitive, exact-match on the username; kick:ann mutes only Ann on Kick. Suggestions auto-populate from users who have chatted this session.',
      )}
      placeholder={t('Username to mute (e.g. Nightbot)')}
      emptyText={t('Nobody muted. Add a username above.')}
      hidden={useSetting('mutedUsers')}
      suggestions={users.split('\n')}
      onChange={names => updateSetting('mutedUsers', names)}
    />
  );
}

function Joins() {
  const { toggle } = useChatFields();
  const { saved } = useAppWindow();
  // While this is on, the test button is disabled and its title explains how to unlock it.
  const locked = useSetting('productionMode');
  // The order of these entries matters, as the test below takes the first one that is on. They are
  // hooks, so each must run on every render and can't be moved behind a condition.
  const shows = {
    twitch: useSetting('twitchShowJoins'),
    tiktok: useSetting('tiktokShowJoins'),
    instagram: useSetting('instagramShowJoins'),
  };
  // With TikTok and Instagram on and Twitch off, this is "tiktok". It is undefined when all three
  // are off, which also sets the summary to off and disables the test button.
  const platform = Object.entries(shows).find(([, isOn]) => isOn)?.[0];
  async function test() {
    const path = `/api/simulate/join?platform=${platform}`;
    // A switch flipped a moment ago may not be stored yet, so the test waits for `saved()` and is
    // not sent at all if that reports failure.
    if (await saved()) await sendTest({ path, live: locked, what: t('a test join') });
  }
  return (
    <CollapsibleCard
      id="eventsJoins"
      summary={onOff(platform !== undefined)}
      title={t('Viewer joins')}
      hint={t('Show a "joined" line in chat each time a viewer arrives. Can be spammy on busy streams.')}
    >
      {toggle('twitchShowJoins', t('Show Twitch joins'))}
      {toggle('tiktokShowJoins', t('Show TikTok LIVE joins'))}
      {toggle('instagramShowJoins', t('Show Instagram joins'))}
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        disabled={locked || !platform}
        title={
          locked
            ? t('Test events are locked. Click "Tests locked" in the top bar to unlock them.')
            : platform
              ? undefined
              : t('Switch one of them on first, or there is nothing to see.')
        }
        onClick={test}
      >
        {t('Simulate join event')}
      </button>
    </CollapsibleCard>
  );
}

/**
 * Shared by the button and the address shown for other tools, so both lead to the same action.
 */
const CLEAR_PATH = '/api/chat/clear';

/**
 * The button posts right away, without asking for confirmation. The address is shown in two pieces
 * with a `wbr` between them, so that it can break there in a narrow card, while the copy button
 * gets it as one unbroken string.
 */
const ClearChat = () => (
  <CollapsibleCard
    id="eventsClear"
    title={t('Clear chat')}
    hint={t(
      "Animates all current messages off-screen and empties the overlay. Doesn't disable anything: new chat continues as normal.",
    )}
  >
    <button type="button" className="ui-btn-danger" onClick={() => postJson(`POST ${CLEAR_PATH}`)}>
      {t('Clear now')}
    </button>
    <Field
      label={t('Or trigger it from a URL')}
      hintInline={t('GET or POST. Use from Stream Deck / Streamer.bot / anywhere.')}
    >
      <div className="events-clear-url">
        <code>
          {PC_ORIGIN}
          <wbr />
          {CLEAR_PATH}
        </code>
        <CopyButton value={PC_ORIGIN + CLEAR_PATH} className="ui-btn-secondary ui-btn-sm" />
      </div>
    </Field>
  </CollapsibleCard>
);

/**
 * EventsTab shows these cards only when no profile is being edited, so what they write goes to the
 * global settings.
 */
export const GlobalEvents = () => (
  <>
    <Alerts />
    <HiddenRedeems />
    <MutedUsers />
    <Joins />
    <ClearChat />
  </>
);
