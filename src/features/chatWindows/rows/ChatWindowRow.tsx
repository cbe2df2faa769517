/*
 * Draws one row of a chat window, a message or an event, with its name line, badges, text and
 * translation, and takes it off when its time is up. The row first settles its words, which the
 * translation, the language and the spoken label all build on. A timer or a click reports back
 * through hide and select; the list owns the rows and the selection. Colours and states go to the
 * stylesheet as data attributes and custom properties.
 */
import './rows.css';
import { memo, useEffect, useState } from 'react';
import { valueWords } from '#shared/amountWords.ts';
import type { CompiledCensor } from '#shared/censor/index.ts';
import { writtenWith } from '#shared/eventWords.ts';
import { giverName } from '#shared/giverName.ts';
import { plainWords } from '#shared/platforms/kickEmotes.ts';
import { isTipService, platformLabel } from '#shared/platforms/list.ts';
import type { ChatFragment } from '#shared/records.ts';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { pageWords, t } from '../../../i18n/index.ts';
import { isEvent } from '../../../live/chat/list.ts';
import type { FeedRow } from '../../../live/feed.ts';
import { useCjkLanguage } from '../../../overlay/cjk.ts';
import { eventMark } from '../../../overlay/eventMarks.ts';
import { isPress } from '../../../services/marking.ts';
import { useMessageTranslation } from '../../../services/translation/index.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { messagePlatforms, PlatformLogoStack } from '../../chat/message/index.ts';
import { Face } from '../Face.tsx';
import { BadgeChip } from './BadgeChip.tsx';
import { badgesOf } from './badges.ts';
import { badgeTint } from './badgeTint.ts';
import { eventPhrase } from './phrases.ts';
import { Highlighted, RowText } from './RowText.tsx';

/**
 * A row stays for so long from when it came, fades, and takes itself off; 0 keeps it. A sample stays for the editor, and
 * a chosen row for whoever is busy with it.
 */
function useEnd(
  { messageDurationMs: stays, fadeOutMs }: ChatWindow,
  { id, _cameAt }: FeedRow,
  isSelected: boolean,
  end: () => void,
) {
  const [isLeaving, setLeaving] = useState(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the time runs from when the row came.
  useEffect(() => {
    // Samples have negative ids. Selecting a row runs the cleanup below and stops its timers;
    // letting go of it starts them anew.
    if (stays <= 0 || id < 0 || isSelected) return;
    // Counted from when the row came, so a row drawn late doesn't get its full time again. With
    // stays 30000 and a row that came 5000 ms ago, 25000 are left; with a fade of 1000 it starts
    // at 24000. A row without a time of arrival counts as new.
    const left = stays - (Date.now() - (_cameAt ?? Date.now()));
    // The fade waits at least 200 ms. With 800 left and a fade of 1000 it starts at 200, and not
    // at once.
    const timers = [
      setTimeout(() => setLeaving(true), Math.max(200, left - fadeOutMs)),
      setTimeout(end, left),
    ];
    return () => timers.forEach(clearTimeout);
  }, [stays, isSelected]);
  // isLeaving is never set back, so this second test is what shows a row whole again when it is
  // selected in the middle of its fade.
  return isLeaving && !isSelected;
}

/**
 * An event may lack a proper name, so giverName words it. A missing user becomes an empty string,
 * and the row then has no name line.
 */
const nameOf = (row: FeedRow) => (isEvent(row) ? giverName(row.user ?? '', t) : (row.user ?? ''));

function NameLine({ row, settings, censor }: Pick<ChatWindowRowProps, 'row' | 'settings' | 'censor'>) {
  const { showPlatformIcon, showBadges, usernameFontSize, firstTimeHighlight: first } = settings;
  // Tip services get no logo here, so a row that came from nothing else has no logo at all.
  const platforms = messagePlatforms(row).filter(platform => !isTipService(platform));
  const isFirst = !isEvent(row) && row.firstTimeChatter && first.enabled;
  // The brackets in the split keep the underscores: "big_fan" becomes "big", "_" and "fan", each
  // highlighted and censored by itself. The first-time label is translated when it is blank or
  // still "NEW"; a label of the streamer's own is shown as typed.
  return (
    <div className="row-name">
      {showPlatformIcon && platforms.length > 0 && (
        <PlatformLogoStack platforms={platforms} size={usernameFontSize} />
      )}
      {showBadges &&
        badgesOf(row.badges as unknown[]).map((badge, key) => (
          <BadgeChip key={key} badge={badge} platform={row.platform} />
        ))}
      <bdi translate="no">
        {nameOf(row)
          .split(/(_)/)
          .map((part, key) => (
            <Highlighted key={key} text={part} censor={censor} />
          ))}
        {!isEvent(row) && row.sourceChannelName && <small> · {row.sourceChannelName}</small>}
      </bdi>
      {isFirst && (
        <span className="row-chip first-time" title={t('First-time chatter')}>
          {!first.label || first.label === 'NEW' ? t('NEW') : first.label}
        </span>
      )}
      {isEvent(row) && (
        <span className="row-chip">
          {[eventMark(row), valueWords(row, pageWords)].filter(Boolean).join(' · ')}
        </span>
      )}
    </div>
  );
}

interface ChatWindowRowProps {
  row: FeedRow;
  settings: ChatWindow;
  censor: CompiledCensor | null;
  isSelected: boolean;
  /** Null for none. */
  select: (id: number | null) => void;
  /**
   * Like select, it should stay the same function from draw to draw. memo compares props by
   * identity, and a new function would draw every row again.
   */
  hide: (id: number) => void;
}

/** One line of chat or event. Drawn again only for another look, or when it is selected. */
export const ChatWindowRow = memo(function ChatWindowRow(props: ChatWindowRowProps) {
  const { row, settings, censor, isSelected, select, hide } = props;
  const { id, platform } = row;
  const user = nameOf(row);
  // What the viewer wrote, if anything. An event without words gets a phrase instead, and a
  // message without words stays empty.
  const said = writtenWith(row);
  const text = said || (isEvent(row) ? eventPhrase(row) : '');
  const wish = settings.translation;
  // Hooks have to run on every draw, so an event is kept from translation by an empty text and not
  // by leaving out the call.
  const translation = useMessageTranslation(isEvent(row) ? '' : text, wish, row.translation);
  // Name, text and translation are judged together, as the one lang attribute holds for the whole
  // row.
  const lang = useCjkLanguage(`${user} ${text} ${translation?.translated ?? ''}`);
  const isLeaving = useEnd(settings, row, isSelected, () => hide(id));
  const tint = badgeTint(row.badges as unknown[], settings);
  const isFirst = !isEvent(row) && row.firstTimeChatter && settings.firstTimeHighlight.enabled;
  const canSelect = settings.hoverActionsEnabled;
  // The fragments belong to the written words, so they are left out when the text is a made-up
  // phrase. A click on the selected row selects null, which lets it go, and isPress decides first
  // whether the click counts.
  return (
    // biome-ignore lint/a11y/useKeyWithClickEvents: the list moves the selection by keyboard.
    <div
      id={`row-${id}`}
      role="option"
      tabIndex={-1}
      aria-selected={isSelected}
      aria-label={`${platformLabel(platform)} ${user}: ${plainWords({ platform, text })}`}
      lang={lang}
      className="window-row"
      // In a rush it would be pushed on before it is seen, and each step of a fade draws the window anew.
      data-fresh={!(row._backfill || row._inRush) || undefined}
      data-leaving={isLeaving || undefined}
      data-plate={Boolean(tint || settings.bubbleOpacity > 0) || undefined}
      data-first={isFirst || undefined}
      data-shadow={settings.bubbleShadow || undefined}
      style={{ '--own': platformDescriptor(platform).color ?? '#25f4ee', ...(tint && { '--tint': tint }) }}
      onClick={event => canSelect && isPress(event, isSelected) && select(isSelected ? null : id)}
    >
      {settings.showAvatar && <Face user={user} src={row.avatarUrl} size={settings.avatarSize} />}
      <div className="row-words">
        {settings.showUsername && user && <NameLine row={row} settings={settings} censor={censor} />}
        <RowText
          text={text}
          fragments={said ? (row.fragments as ChatFragment[] | undefined) : undefined}
          isGiant={isEvent(row) ? false : row.gigantify}
          settings={settings}
          censor={censor}
          translation={translation}
        />
      </div>
    </div>
  );
});
