/*
 * Asks the server what one platform would make of a category name, and shows the answer with a way
 * to choose another. A changed name starts a delayed check, and the answer decides between a tick,
 * a warning with the closest find, and an error text. Picks go up through onPick and return as
 * ownValue, so the choice itself is not kept here.
 */
import { CircleCheck } from 'lucide-react';
import { useEffect, useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { PlatformIcon, StatusPill, TagArt } from '../../components/controls/index.ts';
import { Collapse } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { CategorySearch } from './CategorySearch.tsx';
import { categoryPicture } from './categoryPicture.ts';

/** After the last typed letter. */
const CHECK_AFTER = 450;

interface CategoryMatchProps {
  platform: PlatformId;
  /** What would be set there. */
  name: string;
  /** The platform's own category; empty while it takes the shared one. */
  ownValue: string;
  /**
   * Called for typed text as well as for a chosen category. An empty name means going back to the
   * shared one.
   */
  onPick: (name: string) => void;
}

/**
 * Checks a name once typing has paused, and tells whether the result still belongs to the name on
 * screen.
 */
function useMatch(platform: PlatformId, name: string) {
  // The name travels with its answer, as it may have changed by the time the answer is in.
  const { value, error, isAsking, ask } = useAnswer(async () => ({
    name,
    ...(await apiRequest('GET /api/stream-info/category-match', { query: { name, platform } })),
  }));
  // biome-ignore lint/correctness/useExhaustiveDependencies: each name is a question of its own.
  useEffect(() => {
    // A new name within 450 ms cancels the waiting check, so typing "Chess" quickly asks once, not
    // five times.
    const timer = setTimeout(ask, CHECK_AFTER);
    return () => clearTimeout(timer);
  }, [name, platform, ask]);
  // Covers the pause before asking too: with an answer for "Che" and "Chess" now typed, nothing is
  // being asked yet, but the names differ. After an error only a running question counts as old,
  // because there is no fitting answer to compare.
  return { result: value, error, isOld: isAsking || (!error && value?.name !== name) };
}

/** Each platform calls the same game a little differently: what this one would make of a name. */
export function CategoryMatch({ platform, name, ownValue, onPick }: CategoryMatchProps) {
  const { result, error, isOld } = useMatch(platform, name);
  const [isPicking, setPicking] = useState(false);
  const label = platformLabel(platform);
  const match = result?.match;
  // A match alone is not enough: without confidence it is shown merely as the closest one.
  const isGood = Boolean(match && result?.confident);
  // An own category can be changed at any time, even when it matches well. With the shared one,
  // picking is offered only after an answer that is not a good match, so not during the first
  // check.
  const canPick = Boolean(ownValue || (result && !isGood));

  // Used by both the good and the doubtful outcome; without a match it stays empty.
  const found = match && (
    <>
      <TagArt src={categoryPicture(match)} />
      <span translate="no">{match.name}</span>
    </>
  );
  return (
    <li className="category-match">
      <div data-old={isOld || undefined}>
        <PlatformIcon platform={platform} size={16} isNamed />
        <b>{label}</b>
        {error ? (
          <span className="sd-hint" title={error.message}>
            {t("Could not check {platform}'s categories right now.", { platform: label })}
          </span>
        ) : !result ? (
          <span className="sd-hint">{t('Checking…')}</span>
        ) : isGood ? (
          <>
            {found}
            <CircleCheck className="category-good" size={15} role="img" aria-label={t('Close match')} />
          </>
        ) : (
          <>
            <StatusPill tone="danger" dot={false}>
              {t('No close match on {platform}, pick one', { platform: label })}
            </StatusPill>
            {found && (
              <span className="category-closest">
                <span className="sd-hint">{t('Closest:')}</span> {found}
              </span>
            )}
          </>
        )}
        {canPick && (
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            aria-expanded={isPicking}
            onClick={() => setPicking(!isPicking)}
          >
            {isPicking ? t('Done') : ownValue ? t('Change') : t('Pick one')}
          </button>
        )}
      </div>
      <Collapse show={isPicking && canPick} gap={8}>
        <div className="sd-line">
          <CategorySearch
            platform={platform}
            ariaLabel={t('{platform} category', { platform: label })}
            value={ownValue}
            onChange={onPick}
          />
          {ownValue && (
            <button
              type="button"
              className="ui-btn-secondary"
              onClick={() => {
                // Without this the search would stay open, or open again by itself once picking is
                // possible.
                setPicking(false);
                onPick('');
              }}
            >
              {t('Use the shared category')}
            </button>
          )}
        </div>
      </Collapse>
    </li>
  );
}
