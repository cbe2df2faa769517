import './message.css';
import { memo, useMemo, useState } from 'react';
import type { ChatLine } from '#shared/records.ts';
import { chatCensor, nameForViewers } from '../../../overlay/chatCensor.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import type { ChatLook } from '../../../overlay/look.ts';
import { useMessageTranslation } from '../../../services/translation/index.ts';
import { StyledRow } from '../chatStyles/StyledRow.tsx';
import { chatStyleOf } from '../chatStyles/styles.ts';
import { DefaultBubble } from './DefaultBubble.tsx';
import { MessageBody } from './MessageBody.tsx';
import { prepareMessage } from './prepare.ts';
import type { RowFlags } from './row.ts';
import { TranslatedBody } from './TranslatedBody.tsx';

interface ChatMessageProps extends Omit<RowFlags, 'isFresh'> {
  /** `id` is the row's own number: another message needs another one. */
  message: ChatLine & { id: string | number };
  /** The settings as the overlay draws them. */
  settings: ChatLook;
  /** Plays the row's entrance; a still preview says false. */
  isFresh?: boolean;
}

/** Two lines of them. More would cover the game, so they are drawn as a text, and cut like one. */
const MOST_LARGE = 24;

/** The look that streamers shape can show the first few and count the rest. */
const areLarge = (emotes: readonly unknown[], { emoteComboEnabled }: ChatLook, isStyled: boolean) =>
  emotes.length <= MOST_LARGE || (emoteComboEnabled && !isStyled);

function ChatMessage({ message, settings, isGrouped, isNextGrouped, isFresh = true }: ChatMessageProps) {
  // The list calls a row fresh once. Its entrance runs longer than that.
  const [wasFresh] = useState(isFresh);
  const censor = chatCensor(settings.censor);
  const { text, body, emotes } = useMemo(
    () => prepareMessage(message, settings, censor),
    [message, settings, censor],
  );
  const found = useMessageTranslation(text, settings.translation, message.translation);
  const translated = found && (censor?.(found.translated) ?? found.translated);
  const lang = useCjkLanguage(`${message.user} ${translated ?? text}`);
  const { id, row, keywordColor } = chatStyleOf(settings);

  const parts = {
    message: censor ? { ...message, user: nameForViewers(settings.censor, message.user) } : message,
    settings,
    isGrouped,
    isNextGrouped,
    isFresh: wasFresh,
    lang,
    emotes: emotes && areLarge(emotes, settings, Boolean(row)) ? emotes : null,
    body: translated ? (
      <TranslatedBody {...found} translated={translated} fragments={message.fragments} settings={settings} />
    ) : (
      <MessageBody
        pieces={body}
        settings={settings}
        keywordColor={keywordColor ?? settings.keywordColor}
        isFresh={wasFresh}
        isGiant={message.gigantify}
      />
    ),
  };
  return row ? <StyledRow id={id} design={row} {...parts} /> : <DefaultBubble {...parts} />;
}

/** One chat line of an overlay, in the streamer's style. Drawn again only for another look or another place. */
export const ChatMessageView = memo(
  ChatMessage,
  (before, after) =>
    before.settings === after.settings &&
    before.message.id === after.message.id &&
    before.message.echoPlatforms?.length === after.message.echoPlatforms?.length &&
    before.isGrouped === after.isGrouped &&
    before.isNextGrouped === after.isNextGrouped,
);
