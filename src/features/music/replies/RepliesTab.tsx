/*
 * Shows the bot's chat answers in groups that fold, under one switch for all of them. The groups
 * and their replies come from the catalogue, while the saved texts live in the music settings
 * under chatEvents.types, keyed by reply. Each row hands up just the fields that changed, and the
 * group merges them into the settings and saves them with patch. Turning the main switch off
 * leaves the single replies as they are and makes the list inert.
 */
import './replies.css';
import { ChevronDown } from 'lucide-react';
import { useState } from 'react';
import { own } from '#shared/settings/rules.ts';
import { SectionCard } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { PageHead } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSetting } from '../../../live/index.tsx';
import { repliesStanding } from '../standing.ts';
import { useMusic } from '../useMusic.ts';
import { REPLY_GROUPS } from './catalogue.ts';
import { ReplyRow, type ReplyText } from './ReplyRow.tsx';

/**
 * Stands in for a reply that has nothing saved yet, so it shows as off and blank, and the rows
 * needn't deal with a missing text.
 */
const UNWRITTEN: ReplyText = { enabled: false, template: '' };

interface GroupProps {
  group: (typeof REPLY_GROUPS)[number];
  /**
   * Read once, as the first value of the open state. Changing it later doesn't open or close a
   * group that is already on the page.
   */
  startsOpen: boolean;
}

function ReplyGroup({ group: { label, hint, replies }, startsOpen }: GroupProps) {
  const { music, patch } = useMusic();
  const [isOpen, setOpen] = useState(startsOpen);
  const { chatEvents } = music;
  // Looks the text up by key and falls back to the unwritten one. The cast is needed because the
  // lookup doesn't give the type of a reply text, and nothing checks the shape here.
  const textOf = (key: string) => (own(chatEvents.types, key) as ReplyText | undefined) ?? UNWRITTEN;
  // Copies every level on the way down, so the other replies and the main switch survive the save.
  // For a reply with nothing saved, { enabled: true } is stored as { enabled: true, template: ''
  // }, since the fallback is spread in first.
  const change = (key: string, fields: Partial<ReplyText>) =>
    patch({
      chatEvents: { ...chatEvents, types: { ...chatEvents.types, [key]: { ...textOf(key), ...fields } } },
    });
  // The count is worked out from the saved texts on each render: with two of three replies enabled
  // it reads 2 of 3, also while the group is folded.
  return (
    <section>
      <button type="button" className="reply-group" aria-expanded={isOpen} onClick={() => setOpen(!isOpen)}>
        <span>
          <b>{t(label)}</b>
          <span className="sd-hint">{t(hint)}</span>
        </span>
        <span className="sd-hint">
          {t('{on} of {total} on', {
            on: replies.filter(({ key }) => textOf(key).enabled).length,
            total: replies.length,
          })}
        </span>
        <ChevronDown className="sd-chevron" size={16} aria-hidden="true" />
      </button>
      <Collapse show={isOpen} gap={6}>
        <ul className="sd-list">
          {replies.map(reply => (
            <ReplyRow
              key={reply.key}
              reply={reply}
              text={textOf(reply.key)}
              onChange={fields => change(reply.key, fields)}
            />
          ))}
        </ul>
      </Collapse>
    </section>
  );
}

/** What the bot answers to each request. */
export default function RepliesTab() {
  const { music, patch } = useMusic();
  const { chatEvents } = music;
  // The bot has its own switch outside the music settings, and the standing in the page head
  // depends on both.
  const isBotOn = useSetting('sendaroBot').enabled;
  return (
    <>
      <PageHead
        standing={repliesStanding(music, isBotOn)}
        toggle={{
          name: t('Reply in chat'),
          isOn: chatEvents.enabled,
          // The spread keeps the saved reply texts. Without it, the switch would replace
          // chatEvents with an object that has no types.
          turn: enabled => patch({ chatEvents: { ...chatEvents, enabled } }),
        }}
        hint={t('Each reply goes to the chat that asked: Twitch, Kick or YouTube. Off sends nothing.')}
      />
      <SectionCard
        title={t('Chat events')}
        hint={t(
          "Replies when someone asks for a song, skips one or takes theirs back. Click a reply to edit it. If replies don't appear on Twitch, reconnect it once so the app may post in chat.",
        )}
      >
        <div className="reply-groups" inert={!chatEvents.enabled}>
          {REPLY_GROUPS.map((group, at) => (
            <ReplyGroup key={group.key} group={group} startsOpen={at === 0} />
          ))}
        </div>
      </SectionCard>
    </>
  );
}
