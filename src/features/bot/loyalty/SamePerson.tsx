/*
 * Offers a small pop-up for saying that viewers on different platforms are one person, or that one
 * of them is somebody else. Typing a name searches the known viewers, and picking a result links
 * it; the cross beside a linked viewer parts it again. Both go through `say`, which saves with
 * saySame and, only on success, closes the pop-up and tells the owner to reload.
 */
import { Link2, X } from 'lucide-react';
import { useState } from 'react';
import type { LinkedViewer, PersonBalance } from '#shared/contract/bot.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { IconButton, PlatformIcon } from '../../../components/controls/index.ts';
import { useSearch } from '../../../components/controls/useSearch.ts';
import { PopButton } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiPostWithToast, apiRequest } from '../../../services/api.ts';

/**
 * Takes the part before the first colon, so `kick:ann` gives `kick`. The colon must be there:
 * without one, indexOf returns -1 and the slice merely drops the last character.
 */
export const platformOf = ({ viewer }: LinkedViewer) => viewer.slice(0, viewer.indexOf(':'));

/** Says whether two viewers are one person. False when that couldn't be saved. */
export async function saySame(viewer: LinkedViewer, other: LinkedViewer, isSame: boolean) {
  // Only the ids are sent, not the logins. A failed save comes back as a falsy value, which
  // callers see as `false`.
  const done = await apiPostWithToast('POST /api/bot/points/same', {
    body: { viewer: viewer.viewer, other: other.viewer, isSame },
    failMessage: t("That couldn't be saved"),
  });
  return Boolean(done);
}

interface PanelProps {
  person: PersonBalance;
  /**
   * Called after a saved change, so that the owner can fetch the balances again.
   */
  onChanged: () => void;
  /**
   * Comes from PopButton, which is why SamePerson leaves it out of its own props.
   */
  close: () => void;
}

function Panel({ person, onChanged, close }: PanelProps) {
  const [text, setText] = useState('');
  const { viewers } = person;
  // Keeps viewers who already belong to this person out of the search results.
  const isHere = (id: string) => viewers.some(({ viewer }) => viewer === id);
  const { found, failed, isSearching } = useSearch(text, async name => {
    const answer = await apiRequest('GET /api/bot/points/search', { query: { name } });
    return answer.found
      .filter(({ viewer }) => !isHere(viewer))
      .map(({ viewer, login }) => ({ id: viewer, name: login }));
  });

  async function say(viewer: LinkedViewer, isSame: boolean) {
    // A link is stated between two viewers, so the one clicked needs a partner. With `twitch:a`
    // and `kick:b` linked, parting `twitch:a` sends `kick:b`, while adding `youtube:c` sends
    // `twitch:a`, the first in the list. If the list holds no other viewer, the person itself is
    // used.
    const other = viewers.find(one => one.viewer !== viewer.viewer) ?? person;
    // After a failure the pop-up stays open with its search text, so the choice can be made again.
    if (!(await saySame(viewer, other, isSame))) return;
    close();
    onChanged();
  }
  // A failed search wins over an empty one. "Nobody" is said only when there is text, the search
  // has finished and nothing was found; otherwise the value is falsy and no line is drawn.
  const nothing = failed
    ? t("The search didn't work. Try again.")
    : text.trim() && !isSearching && found.length === 0 && t('Nobody by that name has chatted yet.');

  // The list of linked viewers appears only from two upwards, since a single viewer has nobody to
  // be parted from.
  return (
    <>
      <h3 className="ui-label">{t('Same person as …')}</h3>
      <input
        className="ui-input"
        autoComplete="off"
        spellCheck={false}
        aria-label={t('Name on another platform')}
        placeholder={t('Name on another platform')}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      {nothing && <p className="sd-hint">{nothing}</p>}
      {found.map(({ id = '', name }) => {
        // Turns the search option's `id` and `name` back into the linked-viewer shape that
        // platformOf and `say` take.
        const viewer = { viewer: id, login: name };
        return (
          <button key={id} type="button" className="sd-option" onClick={() => say(viewer, true)}>
            <PlatformIcon platform={platformOf(viewer)} />
            <span className="sd-option-text" translate="no">
              {name}
            </span>
          </button>
        );
      })}
      {viewers.length > 1 && (
        <ul className="bot-person" aria-label={t('One person')}>
          {viewers.map(viewer => (
            <li key={viewer.viewer}>
              <PlatformIcon platform={platformOf(viewer)} />
              <span className="bot-list-name" translate="no">
                {viewer.login}
              </span>
              <IconButton
                small
                icon={X}
                title={t('{name} on {platform} is somebody else', {
                  name: viewer.login,
                  platform: platformLabel(platformOf(viewer)),
                })}
                onClick={() => say(viewer, false)}
              />
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

/** Who else this viewer is. One person has one balance. */
export const SamePerson = ({ person, onChanged }: Omit<PanelProps, 'close'>) => (
  <PopButton
    className="ui-btn-icon ui-btn-sm"
    label={t('Same person as …')}
    title={t('Same person as …')}
    aria-label={t('{name} is the same person as …', { name: person.login })}
    align="end"
    panelClass="bot-same"
    face={<Link2 size={14} aria-hidden="true" />}
  >
    {close => <Panel person={person} onChanged={onChanged} close={close} />}
  </PopButton>
);
