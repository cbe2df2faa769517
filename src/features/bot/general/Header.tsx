/*
 * Shows whether the bot works and in which chats, and lets the streamer switch it, switch single
 * chats and send a test line. Everything follows from the chat states handed in: they pick the
 * look of each chip, enable the test button and decide which notes appear below. Switches write
 * through patch and patchIn, and the changed settings come back as new chat states. Only whether
 * the test line is open is kept here.
 */
import { Check, TriangleAlert } from 'lucide-react';
import { useState } from 'react';
import { copyToClipboard, NoticeButton, PlatformIcon } from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab, tell } from '../../../services/pageEvents.ts';
import { useBot } from '../useBot.ts';
import { BotNote } from './BotNote.tsx';
import { type Chat, namesOf } from './chats.ts';
import { botStanding } from './standing.ts';
import { TestLine } from './TestLine.tsx';
import type { Chats } from './useChats.ts';

/**
 * A function and not a constant, so the text is translated at each render and not once when the
 * module loads.
 */
const notSureYet = () => t("Chat availability isn't confirmed yet. The app checks again automatically.");

/**
 * The order of the checks matters. A chat that is off gets the invitation to switch it on, even if
 * it also lacks a sign-in; only for chats that are on does the state decide.
 */
function chipTitle({ label: platform, on, state, reason }: Chat) {
  if (!on) return t("Off: the bot doesn't answer in {platform} chat. Click to switch it on.", { platform });
  if (state === 'unchecked') return notSureYet();
  // The reason comes with the chat from chatsOf, which fills it for these states and leaves it
  // empty for "unchecked", "mod" and "ok".
  if (state === 'signin' || state === 'unused') return reason;
  if (state === 'mod')
    return t('On. Replies come from your own account until sendarogg is a mod in your Twitch channel.');
  return t('On: the bot answers in {platform} chat. Click to switch it off.', { platform });
}

/**
 * The chip shows what is saved and reports the opposite value on a click, leaving the change to
 * Header. An "unused" or "unchecked" chat that is on gets no icon, since it is neither a success
 * nor something to act on.
 */
function ChatChip({ chat, onSwitch }: { chat: Chat; onSwitch: (on: boolean) => void }) {
  const { id, label, on, state, reason } = chat;
  const logo = <PlatformIcon platform={id} size={16} isNamed />;
  // A chat that takes no messages can't be switched on for replies, so it is plain text and not a
  // button.
  if (state === 'readonly') {
    return (
      <span className="bot-chip" data-state="readonly" title={reason}>
        {logo}
        {t('{platform} · reads only', { platform: label })}
      </span>
    );
  }
  return (
    <button
      type="button"
      className="bot-chip"
      data-state={state}
      aria-pressed={on}
      title={chipTitle(chat)}
      onClick={() => onSwitch(!on)}
    >
      {logo}
      {label}
      {on && state === 'signin' && <TriangleAlert size={13} aria-hidden="true" />}
      {on && (state === 'ok' || state === 'mod') && <Check size={13} strokeWidth={3} aria-hidden="true" />}
    </button>
  );
}

/**
 * The id contains the platforms, for example "signin-kick-youtube". Putting that note away hides
 * it for this set only: if just kick is missing later, "signin-kick" is a different note and
 * shows. Header gives the note a key from the same ids, so that BotNote mounts afresh and reads
 * the mark for the new id. One missing platform gets a "Sign in" button, several get a button each
 * with their names.
 */
function SignInNote({ chats }: { chats: readonly Chat[] }) {
  return (
    <BotNote
      id={`signin-${chats.map(({ id }) => id).join('-')}`}
      action={chats.map(({ id, label }) => (
        <button
          key={id}
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          onClick={() => tell('sendaro:open-connections', { platform: id })}
        >
          {chats.length === 1 ? t('Sign in') : label}
        </button>
      ))}
    >
      {t('Sign in to {platforms} so the bot can answer there.', { platforms: namesOf(chats) })}
    </BotNote>
  );
}

function ModNote({ login }: { login: string }) {
  // Both outcomes are handled in a single then, so a refused clipboard ends in a toast that tells
  // the streamer to copy by hand, not in an unhandled rejection.
  const copy = () =>
    copyToClipboard(`/mod ${login}`).then(
      () => toast(t('Copied. Paste it in your Twitch chat and press Enter.'), 'success'),
      () => toast.error(t("Couldn't copy. Select the text and press Ctrl+C.")),
    );
  return (
    <BotNote
      id="twitch-mod"
      tone="info"
      action={<NoticeButton onClick={copy}>{t('Copy /mod command')}</NoticeButton>}
    >
      {t('Twitch: make the bot a mod so replies come from sendarogg.')}
    </BotNote>
  );
}

/** Whether the bot works, and where. */
export function Header({
  chats: { chats, answering, isChecking },
  botLogin,
}: {
  chats: Chats;
  /**
   * The account name that goes into the copied /mod command.
   */
  botLogin: string;
}) {
  const { bot, patch, patchIn } = useBot();
  const [isTesting, setTesting] = useState(false);
  const isAnswering = answering.length > 0;
  // Chats that are on but lack a sign-in. "unused" ones are left out, so a platform that the
  // streamer doesn't use brings up no note.
  const missing = chats.filter(({ on, state }) => on && state === 'signin');
  // Explains the silence when the bot can answer nowhere and no sign-in would help. If the
  // streamer uses only TikTok, its reason for being read-only is printed; as soon as another chat
  // answers or waits for a sign-in, the list is empty.
  const mute =
    isAnswering || missing.length > 0
      ? []
      : chats.filter(({ isUsed, state }) => isUsed && state === 'readonly');
  // Used twice: as the tooltip of the disabled test button, and in place of the test line if the
  // last answering chat goes away while it is open.
  const noAnswer = isChecking ? notSureYet() : t('Switch on a chat that can get replies first.');

  return (
    <PageHead
      standing={botStanding({ bot, chats: { answering, isChecking } })}
      toggle={{
        name: t('Bot on'),
        isOn: bot.enabled,
        turn: enabled => patch({ enabled }),
        turnOn: t('Turn on bot'),
      }}
      hint={
        !bot.enabled && (
          <>
            {t('Commands, timers, moderation and raid and ad replies are paused.')}{' '}
            {bot.points.enabled && (
              <>
                {t('Viewers keep earning points.')}{' '}
                <button type="button" className="sd-link" onClick={() => openTab('sendaroBotLoyalty')}>
                  {t('Open loyalty')}
                </button>
              </>
            )}
          </>
        )
      }
      action={
        <button
          type="button"
          className="ui-btn-secondary"
          aria-expanded={isTesting}
          disabled={!isAnswering}
          title={isAnswering ? undefined : noAnswer}
          onClick={() => setTesting(!isTesting)}
        >
          {isTesting ? t('Close test') : t('Send a test')}
        </button>
      }
    >
      <Collapse show={bot.enabled && isTesting} gap={14}>
        {isAnswering ? <TestLine chats={answering} /> : <p className="sd-hint">{noAnswer}</p>}
      </Collapse>
      <div className="sd-line">
        {chats.map(chat => (
          <ChatChip key={chat.id} chat={chat} onSwitch={on => patchIn('platforms', { [chat.id]: on })} />
        ))}
      </div>
      {mute.map(({ id, reason }) => (
        <p key={id} className="sd-hint">
          {reason}
        </p>
      ))}
      {missing.length > 0 && <SignInNote key={missing.map(({ id }) => id).join()} chats={missing} />}
      {chats.some(({ on, state }) => on && state === 'mod') && <ModNote login={botLogin} />}
    </PageHead>
  );
}
