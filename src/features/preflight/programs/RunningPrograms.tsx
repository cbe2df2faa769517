/*
 * Adds a program by picking it from those running now. Closed, it is a single button; opening it
 * fetches the list, and adding the pick hands it to onAdd and closes the menu again.
 */
import { useState } from 'react';
import type { WindowedProgram } from '#shared/contract/preflight.ts';
import { cut } from '#shared/settings/rules.ts';
import { SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { isMac } from '../../../services/system.ts';

/**
 * Limits only the hint in the menu; a title that becomes the name is passed on uncut.
 */
const TITLE_MAX = 60;

interface RunningProgramsProps {
  onAdd: (program: { name: string; exe: string; path?: string }) => void;
}

/** Picks a program out of those that have a window now. */
export function RunningPrograms({ onAdd }: RunningProgramsProps) {
  // Null means that the list is still loading, an empty array that there is nothing to pick. The
  // menu is disabled in both cases, with a different placeholder.
  const [programs, setPrograms] = useState<readonly WindowedProgram[] | null>(null);
  const [isOpen, setOpen] = useState(false);
  const [picked, setPicked] = useState('');

  function open() {
    setOpen(true);
    // Each opening starts afresh, so no old pick or list shows while the new one loads.
    setPicked('');
    setPrograms(null);
    // A failed request ends as an empty list, so the menu doesn't stay at its loading text.
    apiRequest('GET /api/preflight/processes').then(
      answer => setPrograms(answer.processes),
      () => setPrograms([]),
    );
  }
  if (!isOpen) {
    return (
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={open}>
        {t('Add from running programs')}
      </button>
    );
  }

  // Undefined while the list loads or nothing is picked, which keeps the Add button disabled.
  const program = programs?.find(({ exe }) => exe === picked);
  function add({ exe, title, path }: WindowedProgram) {
    // On a Mac the window's title is the name, if it has one. Otherwise it is the exe without its
    // ending, in upper or lower case: "Game.EXE" gives "Game".
    onAdd({ exe, path, name: (isMac && title) || exe.replace(/\.exe$/i, '') });
    setOpen(false);
  }
  const isEmpty = programs?.length === 0;
  return (
    <>
      <SelectMenu
        ariaLabel={t('Running program')}
        disabled={!programs || isEmpty}
        placeholder={
          isEmpty ? t('No programs found') : programs ? t('Pick a running program…') : t('Loading…')
        }
        options={programs?.map(({ exe, title }) => ({ value: exe, label: exe, hint: cut(title, TITLE_MAX) }))}
        value={picked}
        onChange={setPicked}
      />
      <button
        type="button"
        className="ui-btn-secondary ui-btn-sm"
        disabled={!program}
        onClick={() => program && add(program)}
      >
        {t('Add')}
      </button>
      <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => setOpen(false)}>
        {t('Cancel')}
      </button>
    </>
  );
}
