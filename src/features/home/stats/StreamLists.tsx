/*
 * Lists the newest supporters, the top chatters and the redeems of the running stream or the last
 * one. All three come from hooks on the stream log and are cut to the same short length. Redeems
 * also carry a switch that hides them from the chat overlay, kept as titles in a setting. With
 * nothing to list, the card shows a hint during a stream and disappears otherwise.
 */
import { Eye, EyeOff, Gift, HandHeart, MessagesSquare } from 'lucide-react';
import { giverName } from '#shared/giverName.ts';
import { redeemedTitle } from '#shared/streamTotals.ts';
import { IconButton } from '../../../components/controls/index.ts';
import { placeOf } from '../../../components/nav/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { relativeAgo } from '../../../i18n/times.ts';
import { useAppWindow, useLive, useSetting } from '../../../live/index.tsx';
import { openTab } from '../../../services/pageEvents.ts';
import { useCounted, useLogged, useStreamLog } from '../streamLog.ts';
import { eventLine } from '../words.ts';
import { StatList, type StatRow } from './parts.tsx';
import { useTopChatters } from './useTopChatters.ts';

/**
 * Also decides when the supporters' note appears, and that text says 'three' in words: change both
 * together.
 */
const SHOWN = 3;
/**
 * The link is drawn only where this page has a place in the navigation.
 */
const PAST_STREAMS = 'analytics';
/**
 * Makes titles and names comparable: ' Hydrate ' and 'hydrate' count as the same.
 */
const tidy = (text: string) => text.trim().toLowerCase();

/** Switches a redeem off in the chat overlay, and on again. */
function useHiddenRedeems() {
  const { updateSetting } = useAppWindow();
  const hidden = useSetting('redeemHiddenTitles');
  // Compares tidied titles, so a stored title that differs in case or outer spaces still matches.
  const isHidden = (title: string) => hidden.some(one => tidy(one) === tidy(title));
  return {
    isHidden,
    // The direction follows what is on screen, while the change is made to the list that
    // updateSetting hands over. Showing a redeem again removes every spelling of it: ['Hydrate',
    // 'hydrate ', 'Dance'] becomes ['Dance']. Hiding adds the title as it was given.
    toggle: (title: string) =>
      updateSetting('redeemHiddenTitles', old =>
        isHidden(title) ? old.filter(one => tidy(one) !== tidy(title)) : [...old, title],
      ),
  };
}

/**
 * Takes the log's rows that belong to the stream and aren't redeems, which have a column of their
 * own. The filter has to come before the cut, or redeems would use up places. Of rows 1 to 5,
 * slice keeps 3, 4, 5 and reverse puts 5 on top. A row without a usable time counts as time 0.
 */
function useSupporters(): StatRow[] {
  const { support, counts } = useStreamLog();
  return useLogged(support, rows => rows)
    .filter(row => counts.isOfStream(row) && !redeemedTitle(row))
    .slice(-SHOWN)
    .reverse()
    .map(row => ({
      key: String(row.id),
      name: giverName(row.user ?? '', t) || t('Someone'),
      value: eventLine(row, relativeAgo(Number(row.at ?? row.timestamp) || 0)),
    }));
}

/** Who carried the stream: the one that runs, or the last. */
export function StreamLists({ isLive }: { isLive: boolean }) {
  const supporters = useSupporters();
  // Rows are compared with each other below: a platform icon appears only where two of them have
  // the same tidied name, such as 'Anna' on both Twitch and Kick.
  const chatters = useTopChatters(SHOWN);
  // Pairs of title and count, in the order that counts gives them. Even without a Twitch
  // connection, one pair is enough to show the column.
  const redeems = useCounted(({ counts }) => counts.redeems().slice(0, SHOWN));
  const { isHidden, toggle } = useHiddenRedeems();
  // Viewers spend them on Twitch alone.
  const hasPoints = useLive('twitchAuth', auth => auth.connected);
  // Looks at the lists alone, so a connected Twitch account without redeems doesn't keep the card
  // up.
  const isEmpty = supporters.length + chatters.length + redeems.length === 0;
  // Comes after all hooks, so their order stays the same when a stream starts or the first entry
  // arrives.
  if (isEmpty && !isLive) return null;
  return (
    <section className="ui-card home-lists" data-usage-ignore>
      <header className="sd-card-head">
        <h2 className="ui-section-title">{isLive ? t('This stream') : t('Your last stream')}</h2>
        {placeOf(PAST_STREAMS) && (
          <button type="button" className="sd-link sd-card-action" onClick={() => openTab(PAST_STREAMS)}>
            {t('Past streams')}
          </button>
        )}
      </header>
      {isEmpty ? (
        <p className="sd-hint">{t('Supporters, top chatters and redeems show up here as they happen.')}</p>
      ) : (
        <div className="home-columns">
          <StatList
            icon={HandHeart}
            title={t('Supporters')}
            empty={t('Subs, gifts and raids show up here as they happen.')}
            rows={supporters}
            note={supporters.length === SHOWN && t('The newest three. Analytics has them all.')}
          />
          <StatList
            icon={MessagesSquare}
            title={t('Top chatters')}
            empty={t('Who talks the most, once chat gets going.')}
            rows={chatters.map(({ platform, userId, user, chats }) => ({
              key: `${platform}:${userId || user}`,
              name: user,
              platform: chatters.filter(one => tidy(one.user) === tidy(user)).length > 1 && platform,
              value: tp(chats, '{count} message', '{count} messages'),
            }))}
          />
          {(hasPoints || redeems.length > 0) && (
            <StatList
              icon={Gift}
              title={t('Redeems')}
              empty={t('Channel point redeems show up here.')}
              rows={redeems.map(([title, count]) => ({
                key: title,
                name: title,
                value: tp(count, '{count} time', '{count} times'),
                isOff: isHidden(title),
                control: (
                  <IconButton
                    small
                    icon={isHidden(title) ? EyeOff : Eye}
                    title={
                      isHidden(title)
                        ? t('Hidden from the chat overlay. Click to show it again.')
                        : t('Hide this redeem from the chat overlay')
                    }
                    ariaLabel={
                      isHidden(title)
                        ? t('Show {title} redeems in the chat overlay again', { title })
                        : t('Hide {title} redeems from the chat overlay', { title })
                    }
                    onClick={() => toggle(title)}
                  />
                ),
              }))}
            />
          )}
        </div>
      )}
    </section>
  );
}
