/*
 * Asks the server for the chats of each platform within a range and draws a row per platform with
 * its share of the total. The range becomes a query, the answer is filtered and sorted, and Loaded
 * hands the finished rows to the drawing function. Shares are taken of the platforms that had
 * chats, so they add up to one.
 */
import { MutedText, SectionCard } from '../../../components/controls/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { percentText } from '../formats.ts';
import { Loaded } from '../parts/Loaded.tsx';
import { ShareRow } from '../parts/shares.tsx';
import { useAsked } from '../useAsked.ts';
import { type GrowthRange, spanOf } from './ranges.ts';

/** What part of the chat each platform brought. */
export function ChatByPlatformCard({ range }: { range: GrowthRange }) {
  const platforms = useAsked(range, async () => {
    const { from, to } = spanOf(range);
    // The range of all time has a from of 0, which leaves the field out of the query instead of
    // sending "0".
    const query = { to: String(to), ...(from > 0 && { from: String(from) }) };
    const { rows } = await apiRequest('GET /api/metrics/platforms', { query });
    // Dropping platforms without chats keeps the total above 0 whenever a row is drawn, so no
    // share divides by 0. With 30 and 10 chats, the shares are 0.75 and 0.25.
    return rows.filter(({ chats }) => chats > 0).sort((a, b) => b.chats - a.chats);
  });
  return (
    <SectionCard
      title={t('Where your chat comes from')}
      hint={t('Chats and chatters per platform, from what this app recorded.')}
    >
      <Loaded of={platforms}>
        {rows => {
          const total = rows.reduce((sum, { chats }) => sum + chats, 0);
          return rows.length === 0 ? (
            <MutedText center>{t('No chat recorded in this range.')}</MutedText>
          ) : (
            <ul className="sd-stack">
              {rows.map(({ platform, chats, chatters }) => (
                <ShareRow
                  key={platform}
                  platform={platform}
                  share={chats / total}
                  note={tp(chatters, '{count} chatter', '{count} chatters')}
                >
                  {tp(chats, '{count} chat', '{count} chats')} · {percentText(chats / total)}
                </ShareRow>
              ))}
            </ul>
          );
        }}
      </Loaded>
    </SectionCard>
  );
}
