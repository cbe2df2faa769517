/*
 * Draws the box that sends one line to the chats in sendTargets, with a menu of targets where
 * there is a choice. On submit the line goes to send from useSending, and its result comes back as
 * sent and late. sendStatus turns that result, or the line being typed, into the text below the
 * box, and Following counts down the chats that get the line later. The typed text lives both in
 * state and in a module variable, so it outlasts the component.
 */
import { type SyntheticEvent, useRef, useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { PlatformIcon, SelectMenu, type SelectOption } from '../../../components/controls/index.ts';
import { comma, t } from '../../../i18n/index.ts';
import { tell } from '../../../services/pageEvents.ts';
import { useHeard } from '../../../services/useHeard.ts';
import { usePoll } from '../../../services/usePoll.ts';
import type { HomeConnectionRow } from '../connectionRows.ts';
import { type Late, labelsOf, lateText, sendStatus, type Targets } from './targets.ts';
import { useSending } from './useSending.ts';

type Rows = readonly HomeConnectionRow[];
/**
 * The ro- prefix gives a chat that can only be read a value of its own, which matches no key in
 * sendTargets.
 */
type Target = 'all' | PlatformId | `ro-${PlatformId}`;

const PlatformLogos = ({ platforms }: { platforms: readonly PlatformId[] }) => (
  <span className="home-logos" aria-hidden="true">
    {platforms.slice(0, 4).map(id => (
      <PlatformIcon key={id} platform={id} size={platforms.length > 1 ? 16 : 18} isNamed />
    ))}
  </span>
);

/**
 * The first entry stands for all of sendTargets, then each of them follows alone. Chats that can't
 * be written to come last, disabled, with the reason as their hint.
 */
function choices({ sendTargets, readOnly, isTiktokLive }: Targets): SelectOption<Target>[] {
  const icon = (id: PlatformId) => <PlatformLogos platforms={[id]} />;
  return [
    {
      value: 'all',
      label: t('All chats'),
      hint: labelsOf(sendTargets),
      icon: <PlatformLogos platforms={sendTargets.map(({ key }) => key)} />,
    },
    ...sendTargets.map(({ key, label }) => ({ value: key, label, icon: icon(key) })),
    ...readOnly.map(({ key, label }) => ({
      value: `ro-${key}` as const,
      label,
      icon: icon(key),
      hint: t('Sign in to {platform} under Platforms to post here', { platform: label }),
      disabled: true,
    })),
    ...(isTiktokLive
      ? [
          {
            value: 'tiktok' as const,
            label: platformLabel('tiktok'),
            icon: icon('tiktok'),
            hint: t("TikTok doesn't let apps post in chat"),
            disabled: true,
          },
        ]
      : []),
  ];
}

/** The chats whose turn comes later, counted down. */
function Following({ late }: { late: readonly Late[] }) {
  // The number itself is never read. Changing it draws the component again each second, so that
  // lateText measures against the current time.
  const [, tick] = useState(0);
  usePoll(() => tick(times => times + 1), 1000, { atOnce: false });
  // The last line is the one that the streamer has just sent.
  const newest = new Map(late.map(one => [one.row.key, one]));
  // A Map keeps the last entry for a repeated key: with YouTube lines due in 20 s and in 80 s,
  // only the 80 s one is shown.
  return <p className="sd-hint">{[...newest.values()].map(lateText).join(comma())}</p>;
}

interface SendBoxProps {
  targets: Targets;
  needy: Rows;
  hasChat: boolean;
  onSend: () => void;
}

/** Whoever looks something up on another page goes on with their line. */
let unsent = '';

/** One line for every chat that takes it. */
export function SendBox({ targets, needy, hasChat, onSend }: SendBoxProps) {
  const { sendTargets } = targets;
  const [text, setText] = useState(unsent);
  const { isSending, sent, late, forget, send } = useSending();
  const [wanted, setWanted] = useState<Target>('all');
  const box = useRef<HTMLInputElement>(null);

  const options = choices(targets);
  // One sendable chat alone gives two options, itself and all chats, which mean the same. A menu
  // appears from three on, such as Twitch beside a Kick that can only be read.
  const hasSelect = sendTargets.length > 0 && options.length > 2;
  // When the wanted chat drops out of sendTargets, the line goes to all that remain. wanted is
  // kept, so the choice holds again once that chat is back.
  const one = sendTargets.find(({ key }) => key === wanted);
  const chosen = one ? [one] : sendTargets;
  const status = sendStatus({ line: text.trim(), chosen, targets, sent, hasSelect, hasChat });
  useHeard(status.isWarning ? status.text : '');

  // Both copies must change together: text fills the input, and unsent is what submit compares
  // after its wait and what a new mount starts from.
  function edit(typed: string) {
    unsent = typed;
    setText(typed);
  }
  async function submit(event: SyntheticEvent) {
    event.preventDefault();
    const line = text.trim();
    if (!line || isSending || chosen.length === 0) return;
    // Not once it is sent: whoever has gone on to the chat by then would be taken back.
    box.current?.focus();
    onSend();
    // In this closure text keeps its value from before the wait, so the check below reads unsent,
    // which edit keeps current. When no chat has taken the line, it stays in the box for another
    // try.
    const isTaken = await send(line, chosen);
    // What was typed meanwhile is another line.
    if (isTaken && unsent.trim() === line) edit('');
  }

  return (
    <div className="home-send">
      {sendTargets.length > 0 && (
        <form className="home-send-line" onSubmit={submit}>
          {hasSelect ? (
            <>
              <span className="sd-hint">{t('To')}</span>
              <SelectMenu
                className="home-send-to"
                size="md"
                ariaLabel={t('Send your message to')}
                value={one?.key ?? 'all'}
                options={options}
                onChange={setWanted}
              />
            </>
          ) : (
            <span className="sd-hint">{t('Say in chat')}</span>
          )}
          <input
            ref={box}
            className="ui-input"
            aria-label={t('Message')}
            placeholder={
              chosen.length > 1
                ? t('Message all {count} chats', { count: chosen.length })
                : t('Message your {platform} chat', { platform: chosen[0]!.label })
            }
            value={text}
            onChange={({ target }) => {
              // Typing also drops the last result. sendStatus puts sent before everything else, so
              // without forget no warning about the new line would appear.
              edit(target.value);
              forget();
            }}
          />
          <button type="submit" className="ui-btn" disabled={isSending || !text.trim()}>
            {isSending ? t('Sending') : t('Send')}
          </button>
        </form>
      )}
      {status.text && (
        <p className="sd-hint" data-warning={status.isWarning || undefined}>
          {status.text}{' '}
          {sent?.failed.some(({ row }) => needy.some(({ key }) => key === row.key)) && (
            <button type="button" className="sd-link" onClick={() => tell('sendaro:open-connections')}>
              {t('Sign in again')}
            </button>
          )}
        </p>
      )}
      {late.length > 0 && <Following late={late} />}
    </div>
  );
}
