/*
 * Lists the platforms that an apply would reach and lets each one switch from the shared title to
 * a title, and where possible a category, of its own. The rows hold no state: what they show comes
 * from the stream info state passed in, and every keystroke or switch goes back through it. A
 * platform that can't be edited or isn't switched on is not among the targets, so it has no row
 * here.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { PlatformIcon, Switch } from '../../components/controls/index.ts';
import { Collapse } from '../../components/motion/index.ts';
import { t } from '../../i18n/index.ts';
import { CategorySearch } from './CategorySearch.tsx';
import type { StreamInfoState } from './useStreamInfo.ts';

function Row({ id, state }: { id: PlatformId; state: StreamInfoState }) {
  const { custom, ownOf, editOwn, switchOwn, fieldsOf } = state;
  const platform = platformLabel(id);
  // Until the server has answered, this falls back to title only with 140 characters, so the
  // category search stays away until the platform is known to take one.
  const { category: takesCategory, titleMax } = fieldsOf(id);
  // What was typed here wins over what the platform shows, so the fields keep unsent edits.
  const { title, category } = ownOf(id);
  // A platform with no entry yet counts as using the shared title.
  const isOwn = custom[id] === true;
  // Names what a click will do, not the current state; it serves as both tooltip and spoken label.
  const turn = isOwn
    ? t('Use the shared title on {platform}', { platform })
    : t('Give {platform} its own title', { platform });
  return (
    <li className="own-title">
      <div>
        <PlatformIcon platform={id} size={16} isNamed />
        <b>{platform}</b>
        <span className="sd-hint">{isOwn ? t('Own title') : t('Same as above')}</span>
        <Switch checked={isOwn} onChange={on => switchOwn(id, on)} title={turn} ariaLabel={turn} />
      </div>
      <Collapse show={isOwn} gap={8}>
        <div className="sd-list">
          <input
            className="ui-input"
            maxLength={titleMax}
            placeholder={t('{platform} title', { platform })}
            aria-label={t('{platform} title', { platform })}
            value={title}
            onChange={({ target }) => editOwn(id, { title: target.value })}
          />
          {!title.trim() && (
            <span className="sd-hint">{t('Empty: {platform} gets the shared title.', { platform })}</span>
          )}
          {takesCategory && (
            <CategorySearch
              platform={id}
              ariaLabel={t('{platform} category', { platform })}
              value={category}
              placeholder={t('Same category as above')}
              onChange={name => editOwn(id, { category: name })}
            />
          )}
          {id === 'twitch' && (
            <span className="sd-hint">
              {t(
                'Twitch doesn\'t allow pointing viewers to your streams elsewhere, so keep links and "also live on" out of this one.',
              )}
            </span>
          )}
        </div>
      </Collapse>
    </li>
  );
}

/** Which platforms take the shared title, and what the others get instead. */
export const PerPlatformTitles = ({ state }: { state: StreamInfoState }) => (
  <ul className="sd-list">
    {state.standing.targets.map(id => (
      <Row key={id} id={id} state={state} />
    ))}
  </ul>
);
