/*
 * Shows who has the most points, or whoever matches the search, and lets the streamer say which
 * accounts belong to one person. The balances, the search text and the loading state all belong to
 * the parent. After an answer about two accounts is accepted, onChanged is called so that the
 * parent can bring the list up to date; nothing is altered here.
 */
import type { Namesakes as Asked, PersonBalance } from '#shared/contract/bot.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { CollapsibleCard, MutedText, PlatformIcon } from '../../../components/controls/index.ts';
import { formatNumber, t } from '../../../i18n/index.ts';
import { platformOf, SamePerson, saySame } from './SamePerson.tsx';

/**
 * The same onChanged also serves the Refresh button, so it has to fetch the balances anew.
 */
interface NamesakesProps {
  namesakes: readonly Asked[];
  onChanged: () => void;
}

/** Balances from the time when a name was one viewer, whatever the platform. */
function Namesakes({ namesakes, onChanged }: NamesakesProps) {
  return (
    <div className="bot-namesakes">
      <p className="sd-hint">
        {t('These names are on several platforms and had one balance. Say who is one person.')}
      </p>
      <ul className="sd-list bot-list bot-balances">
        {namesakes.map(asked => {
          // Asks about one other account at a time, the first of the list. With none there is no
          // question to put, so the row is left out.
          const [other] = asked.others;
          if (!other) return null;
          // Both buttons end up here, with true for the same person and false for somebody else.
          // The parent is told only when saySame reports success, so after a failure the question
          // stays.
          const say = async (isSame: boolean) => {
            if (await saySame(other, asked, isSame)) onChanged();
          };
          const platform = platformLabel(platformOf(other));
          return (
            <li key={asked.viewer}>
              <PlatformIcon platform={platformOf(asked)} />
              <span className="bot-list-name">
                <span translate="no">{asked.login}</span>{' '}
                <span className="sd-hint">{t('Also on {platform}', { platform })}</span>
              </span>
              <b>{formatNumber(asked.amount)}</b>
              <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => say(true)}>
                {t('Same person')}
              </button>
              <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => say(false)}>
                {t('Somebody else')}
              </button>
            </li>
          );
        })}
      </ul>
    </div>
  );
}

/**
 * Takes the search text from outside, because top already holds the matches for it: nothing is
 * filtered here.
 */
interface LeaderboardProps extends NamesakesProps {
  /** The highest, or those of whoever is searched for. */
  top: readonly PersonBalance[];
  /**
   * Only marks the Refresh button as busy. The button can still be pressed and the old list stays
   * in view.
   */
  isAsking: boolean;
  /** What is searched for. */
  name: string;
  setName: (name: string) => void;
}

export function Leaderboard({ top, namesakes, isAsking, name, setName, onChanged }: LeaderboardProps) {
  // Spaces alone do not count as a search. During one, the place numbers and the name in the
  // summary are left out, since the first match need not be the leader. The field also stays when
  // nothing matches, or the search could not be cleared again.
  const isSearch = name.trim() !== '';
  return (
    <CollapsibleCard
      id="loyaltyLeaderboard"
      title={t('Leaderboard')}
      summary={!isSearch && top[0] && <span translate="no">{top[0].login}</span>}
    >
      {namesakes.length > 0 && <Namesakes namesakes={namesakes} onChanged={onChanged} />}
      <div className="sd-line">
        {(isSearch || top.length > 0) && (
          <input
            type="search"
            className="ui-input bot-short"
            aria-label={t('Search viewers')}
            placeholder={t('Search viewers')}
            value={name}
            onChange={({ target }) => setName(target.value)}
          />
        )}
        <button
          type="button"
          className="ui-btn-secondary"
          aria-busy={isAsking || undefined}
          onClick={onChanged}
        >
          {t('Refresh')}
        </button>
      </div>
      {top.length === 0 ? (
        <MutedText>
          {isSearch
            ? t('No viewer has that name.')
            : t('No balances yet. Viewers start earning once the currency is on and they chat.')}
        </MutedText>
      ) : (
        <ol className="sd-list bot-list bot-balances">
          {top.map((person, index) => (
            <li key={person.viewer}>
              {!isSearch && <span className="bot-list-place">{index + 1}.</span>}
              {person.viewers.map(viewer => (
                <PlatformIcon key={viewer.viewer} platform={platformOf(viewer)} />
              ))}
              <span className="bot-list-name" translate="no">
                {person.login}
              </span>
              <b>{formatNumber(person.amount)}</b>
              <SamePerson person={person} onChanged={onChanged} />
            </li>
          ))}
        </ol>
      )}
    </CollapsibleCard>
  );
}
