/*
 * Ties viewers to voices. `lockedVoices` says which viewers are tied and `userVoices` says to
 * which alias id, so the two have to change together; that is why writes go through `withLock` and
 * `withoutLock`. The form at the bottom adds a viewer, the menu in a row changes the voice, and
 * the button beside it ends the lock.
 */
import { X } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { MOST_VIEWERS } from '#shared/settings/nativeTts.ts';
import { own, toText } from '#shared/settings/rules.ts';
import { listedName } from '#shared/viewerNames.ts';
import {
  ConfirmButton,
  MutedText,
  SectionCard,
  SelectMenu,
  StatusPill,
  tellIfFull,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useSpeech } from '../useSpeech.ts';
import { withLock, withoutLock } from './aliases.ts';

/** Viewers whose voice the streamer chose. What viewers chose themselves is none of this list's business. */
export function PerUserVoices() {
  const { cfg, writeCfg } = useSpeech();
  const [typed, setTyped] = useState('');
  // The field keeps what was typed, while this is the form in which the name is listed. It is
  // worked out anew on each render and is falsy when the text gives no usable name, which also
  // disables the button.
  const viewer = listedName(typed);
  const [voice, setVoice] = useState('');
  const { aliases, userVoices, lockedVoices } = cfg;
  const voices = aliases.map(({ id, name }) => ({ value: id, label: name || t('(unnamed)') }));

  function add(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    if (!viewer || !voice) return;
    // A viewer who is already locked only gets another voice and the list doesn't grow, so the
    // limit isn't asked about. The order matters: `tellIfFull` would tell the streamer of a full
    // list for no reason.
    if (!lockedVoices.includes(viewer) && tellIfFull(lockedVoices, MOST_VIEWERS)) return;
    writeCfg(withLock(cfg, viewer, voice));
    // Emptied only after the write, so a refused entry stays in the field.
    setTyped('');
    setVoice('');
  }

  // Without aliases the form is gone, but the rows stay, so old locks can still be removed.
  return (
    <SectionCard
      title={t('Per-user voices')}
      hint={t(
        'Lock specific viewers to specific voices. These overrides win over !voice picks until you clear them. Useful for giving your regulars a memorable voice. Write kick:ann to mean only Ann on Kick.',
      )}
    >
      {lockedVoices.length === 0 && (
        <MutedText>
          {aliases.length > 0
            ? t('No per-user voices yet. Type a username and pick a voice below.')
            : t('No per-user voices yet. Add a voice alias above first, then assign it to a viewer here.')}
        </MutedText>
      )}
      <ul className="sd-stack voice-locks" data-usage-ignore>
        {lockedVoices.map(user => {
          // The rows come from `lockedVoices`, so a voice that stands in `userVoices` for someone
          // else doesn't show up here.
          const chosen = toText(own(userVoices, user));
          // True when the alias was removed after the lock was made. The lost id is then added to
          // this row's options, so the menu still has an entry for its value until another voice
          // is picked.
          const isMissing = !aliases.some(({ id }) => id === chosen);
          return (
            <li key={user} className="sd-line">
              <code title={user}>{user}</code>
              {isMissing && (
                <StatusPill
                  tone="danger"
                  title={t('The voice this viewer was locked to no longer exists. Pick another one.')}
                >
                  {t('Missing voice')}
                </StatusPill>
              )}
              <SelectMenu
                ariaLabel={t('Voice for {user}', { user })}
                value={chosen}
                options={isMissing ? [...voices, { value: chosen, label: t('(missing alias)') }] : voices}
                onChange={id => writeCfg(withLock(cfg, user, id))}
              />
              <ConfirmButton
                className="ui-btn-icon ui-btn-sm"
                title={t('Remove the voice lock for {user}', { user })}
                confirmTitle={t('Click again to remove this voice lock')}
                onConfirm={() => writeCfg(withoutLock(cfg, user))}
              >
                <X size={14} aria-hidden="true" />
              </ConfirmButton>
            </li>
          );
        })}
      </ul>
      {aliases.length > 0 && (
        <form className="sd-line" onSubmit={add}>
          <input
            type="text"
            className="ui-input sd-hex"
            placeholder={t('username')}
            aria-label={t('Username to lock to a voice')}
            autoComplete="off"
            maxLength={100}
            value={typed}
            onChange={({ target }) => setTyped(target.value)}
          />
          <SelectMenu
            size="md"
            ariaLabel={t('Voice to assign')}
            value={voice}
            options={[{ value: '', label: t('(pick voice)') }, ...voices]}
            onChange={setVoice}
          />
          <button type="submit" className="ui-btn-secondary" disabled={!viewer || !voice}>
            {t('Add')}
          </button>
        </form>
      )}
    </SectionCard>
  );
}
