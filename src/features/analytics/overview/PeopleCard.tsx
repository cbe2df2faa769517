/*
 * Shows who supported the stream beside how many chatters are regulars or came back. The
 * supporters are shown whatever the history, while the figures on returning people depend on
 * hasRegulars and give way to an explanation without it. membershipsLeftOut is a function so that
 * its text is translated at the time of rendering, and OverviewPage uses it for its footer as
 * well.
 */
import type { OverviewPeople } from '#shared/contract/viewerMetrics.ts';
import { sentences } from '#shared/sentences.ts';
import { SectionCard } from '../../../components/controls/index.ts';
import { formatNumber, t, tp } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { moneyText, percentText } from '../formats.ts';
import { giftText } from '../giftText.ts';
import { VIEWERS_TAB } from '../open.ts';
import { People, PersonRow } from '../parts/people.tsx';
import { StatTile } from '../parts/StatTile.tsx';
import type { Labels } from './ranges.ts';

/** Why what was given there may be missing. */
export const membershipsLeftOut = () =>
  t("YouTube memberships aren't counted, since each channel sets their price.");

interface PeopleCardProps {
  /**
   * The supporters have to arrive in their final order: the rank shown is just the position in the
   * list plus one.
   */
  people: OverviewPeople;
  /**
   * period and span name the chosen range within the sentences on regulars.
   */
  labels: Labels;
  /** The app was there for long enough to tell regulars from newcomers. */
  hasRegulars: boolean;
  /** Somebody was there who may have become a member. */
  withMembers: boolean;
}

/** Who gave, who comes back, and how many of the new ones did. */
export function PeopleCard({ people, labels, hasRegulars, withMembers }: PeopleCardProps) {
  const { supporters, regulars, newcomers, couldComeBack, cameBack } = people;
  // One of the three is enough for the card. With newcomers but no supporters it still appears,
  // and a hint takes the place of the list.
  if (supporters.length + regulars + newcomers === 0) return null;
  // key is taken out of each supporter before the rest is spread, since React wants it passed by
  // itself. The line on gifts needs coins, bits or subs, so somebody with tips alone shows only
  // the amount. The rate of return is shown only with couldComeBack above 0, which also keeps the
  // division valid: 3 of 12 gives 25 %.
  return (
    <SectionCard
      title={t('Your people')}
      action={
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => openTab(VIEWERS_TAB)}>
          {t('All viewers')}
        </button>
      }
    >
      <div className="overview-people">
        <div>
          <h3 className="overview-share-head ui-label">
            <span>{t('Top supporters')}</span>
            {supporters.length > 0 && <span className="sd-hint">{t('~ about, in dollars')}</span>}
          </h3>
          {supporters.length > 0 ? (
            <People>
              {supporters.map(({ key, ...one }, index) => (
                <PersonRow
                  key={key}
                  {...one}
                  lead={formatNumber(index + 1)}
                  end={
                    <b title={t('About what you got, in dollars')}>
                      {t('~{money}', { money: moneyText(one.value) })}
                    </b>
                  }
                >
                  {one.coins + one.bits + one.subs > 0 && <p className="sd-hint">{giftText(one)}</p>}
                </PersonRow>
              ))}
            </People>
          ) : (
            <p className="sd-hint">
              {sentences([
                t('No gifts, bits, subs, tips or Super Chats in this range yet.'),
                withMembers && membershipsLeftOut(),
              ])}
            </p>
          )}
        </div>
        <div className="sd-list">
          {hasRegulars ? (
            <StatTile isMain label={t('Regulars')} value={regulars}>
              {t('chatted in {period} and had chatted before', { period: labels.period })}
            </StatTile>
          ) : (
            <p className="sd-hint">
              {t(
                'Who is a regular, and who came back, shows once Sendaro has known your chat a week longer than {span}.',
                labels,
              )}
            </p>
          )}
          {hasRegulars && couldComeBack > 0 && (
            <StatTile
              isMain
              label={t('New chatters who came back')}
              value={percentText(cameBack / couldComeBack)}
            >
              {tp(
                couldComeBack,
                'of {count} first-time chatter chatted again on a later day',
                'of {count} first-time chatters chatted again on a later day',
              )}
            </StatTile>
          )}
        </div>
      </div>
    </SectionCard>
  );
}
