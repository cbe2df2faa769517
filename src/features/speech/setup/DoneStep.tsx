/*
 * Sums up the setup as three rows: the voice, who gets read and whether the stream plays it. Each
 * row is either settled, and then leads back to its step, or unsettled, and then carries a button
 * for what is left to do. What counts as settled is worked out afresh on each render from the
 * choices and the stream state passed in, so a row turns by itself once a chat connects or the
 * source is heard.
 */
import { Check, ChevronRight, TriangleAlert } from 'lucide-react';
import type { ReactNode } from 'react';
import { msg } from '#shared/msg.ts';
import type { CommonAudience } from '#shared/speechCatalog.ts';
import { comma, t } from '../../../i18n/index.ts';
import { useStreamAppWords } from '../../../live/useStreamAppWords.ts';
import { tell } from '../../../services/pageEvents.ts';
import { audienceLabel, chatLabel } from '../audience/audiences.ts';
import { useIsPhone } from '../obsSource.ts';
import type { ChatChoice } from './chats.ts';
import { TestOnStream } from './ObsStep.tsx';
import type { Stream } from './useStream.ts';
import type { VoiceChoice } from './voices.ts';

export const NEXT_LINE: Record<CommonAudience, string> = {
  everyone: msg('The next chat message is read out on stream.'),
  followers: msg('The next message from a follower is read out on stream.'),
  subscribers: msg('The next message from a subscriber is read out on stream.'),
};

interface RowProps {
  label: string;
  value: ReactNode;
  /** Leads back to where it was chosen. */
  onChange?: () => void;
  /** What has to be done, and how. */
  todo?: { label: string; act: () => void };
  /**
   * Stands below the line as a sibling, not inside it, because it may hold a button and buttons
   * can't be nested.
   */
  extra?: ReactNode;
}

function Row({ label, value, onChange, todo, extra }: RowProps) {
  const text = (
    <>
      {todo ? <TriangleAlert size={16} aria-hidden="true" /> : <Check size={16} aria-hidden="true" />}
      <span className="wizard-fact">
        <span className="sd-hint">{label}</span>
        <span>{value}</span>
      </span>
    </>
  );
  return (
    <li data-todo={todo !== undefined || undefined}>
      {onChange && !todo ? (
        <button type="button" className="wizard-line" onClick={onChange}>
          {text}
          {!extra && <ChevronRight size={16} aria-hidden="true" />}
        </button>
      ) : (
        <div className="wizard-line">{text}</div>
      )}
      {extra}
      {todo && (
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={todo.act}>
          {todo.label}
        </button>
      )}
    </li>
  );
}

interface DoneStepProps {
  voice: VoiceChoice;
  chats: ChatChoice;
  stream: Stream;
  goBack: (step: 'voice' | 'who' | 'obs') => void;
}

export function DoneStep({ voice, chats, stream, goBack }: DoneStepProps) {
  const { name: app } = useStreamAppWords();
  const isPhone = useIsPhone();
  const where = { app: isPhone ? t('your browser [in]') : app };
  const { selected, connected, heard } = chats;
  // The first picked chat that isn't connected, or undefined if there is none. With Twitch and
  // TikTok picked and only Twitch connected, it is TikTok, and the row reads the Twitch label
  // followed by the TikTok one marked as not connected.
  const missing = selected.find(platform => !connected.includes(platform));
  const names = selected.map(platform =>
    connected.includes(platform)
      ? chatLabel(platform)
      : t('{chat} (not connected)', { chat: chatLabel(platform) }),
  );

  // Built on each render but handed to the row only when `missing` is set. If several chats lack a
  // connection, it opens the first, and the next takes its place once that one is connected.
  const connect = {
    label: t('Connect'),
    act: () => tell('sendaro:open-connections', { platform: missing }),
  };
  // Comes before `connect` in the row: with no chat picked there is nothing to connect yet.
  const pick = { label: t('Pick'), act: () => goBack('who') };
  return (
    <ul className="wizard-summary">
      <Row label={t('Voice')} value={voice.chosen.label} onChange={() => goBack('voice')} />
      <Row
        label={t('Who gets read')}
        value={
          selected.length > 0 ? `${t(audienceLabel(heard))} · ${names.join(comma())}` : t('No chat picked')
        }
        onChange={() => goBack('who')}
        todo={selected.length === 0 ? pick : missing && connect}
      />
      <Row
        label={isPhone ? t('On this PC') : t('On stream')}
        value={stream.isHeard ? t('Playing in {app}', where) : t('Not in {app} yet', where)}
        onChange={() => goBack('obs')}
        todo={stream.isHeard ? undefined : { label: t('Add it'), act: () => goBack('obs') }}
        extra={stream.isHeard && <TestOnStream stream={stream} />}
      />
    </ul>
  );
}
