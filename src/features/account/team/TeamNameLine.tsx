/*
 * Shows the name that teammates see and turns into a small form when it is to be changed. `typed`
 * decides between the two: null shows the line, and any string, even an empty one, shows the form.
 * Saving goes through useTeamChange, and the form closes only once that succeeds.
 */
import { type FormEvent, useState } from 'react';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { toast } from '../../../services/toast.ts';
import { NAME_LENGTH } from './InviteForm.tsx';
import { type TeamState, useTeamChange } from './useTeam.ts';

interface TeamNameLineProps {
  team: TeamState;
  onTeam: (team: TeamState) => void;
}

/** The streamer's name, as their teammates see it. */
export function TeamNameLine({ team, onTeam }: TeamNameLineProps) {
  const name = team.name || team.shownName;
  const [typed, setTyped] = useState<string | null>(null);
  const { busy, change } = useTeamChange(onTeam);
  // Stands after the hooks, since React needs the same hooks on every render. With no name there
  // is nothing to show here, and InviteForm asks for one instead.
  if (!name) return null;

  async function save(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // A failed save leaves the form open with the typed text still in it.
    if (!(await change('name', 'name', { name: typed?.trim() }))) return;
    setTyped(null);
    toast(t('Saved'), 'success');
  }

  if (typed === null) {
    return (
      <p className="sd-hint">
        {fillSlot(t('Teammates see you as {x}'), <b translate="no">{name}</b>)} ·{' '}
        <button type="button" className="sd-link" onClick={() => setTyped(name)}>
          {t('Change')}
        </button>
      </p>
    );
  }
  // Save is disabled for a blank name, which also keeps Enter from submitting it. Escape cancels
  // the edit, except while an input method is composing, where the key belongs to the unfinished
  // characters.
  return (
    <form className="sd-line team-name" onSubmit={save}>
      <input
        // biome-ignore lint/a11y/noAutofocus: the button that was pressed has made way for it.
        autoFocus
        className="ui-input"
        maxLength={NAME_LENGTH}
        placeholder={t('Your streamer name')}
        aria-label={t("Your name on your teammates' screens")}
        value={typed}
        onChange={({ target }) => setTyped(target.value)}
        onKeyDown={event => event.key === 'Escape' && !event.nativeEvent.isComposing && setTyped(null)}
      />
      <button type="submit" className="ui-btn ui-btn-sm" disabled={busy !== '' || !typed.trim()}>
        {busy ? t('Saving…') : t('Save')}
      </button>
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setTyped(null)}>
        {t('Cancel')}
      </button>
    </form>
  );
}
