/*
 * Edits the list of programs in the preflight setting. A suggestion, a blank new program and a
 * picked running one all end in the same add, and adding, editing and removing all go through
 * change to updateSetting. The setting is the only copy of the list: the rows are drawn from it,
 * and a new length asks for suggestions again.
 */
import { useEffect, useRef } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { type RequiredApp, requiredApps as rule } from '#shared/settings/preflight.ts';
import { newId } from '#shared/settings/rules.ts';
import { MutedText, tellIfFull, useNewRow } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { ProgramRow } from './ProgramRow.tsx';
import { RunningPrograms } from './RunningPrograms.tsx';

/** Games and tools that the check must find running. */
export function ProgramsEditor() {
  const { updateSetting } = useAppWindow();
  const { requiredApps } = useSetting('preflight');
  // Typing in a row leaves the count as it is, so it doesn't ask for suggestions; adding or
  // removing does.
  const count = requiredApps.length;
  // Without a value, or with an empty list in it, the line of suggestions is left out.
  const { value, ask } = useAnswer(() => apiRequest('GET /api/preflight/suggestions'));
  // One that was just added is no suggestion any more.
  // biome-ignore lint/correctness/useExhaustiveDependencies: asks anew with each of them.
  useEffect(() => void ask(), [ask, count]);
  // Attached only while there are rows. With none, a text stands in place of the list, so this is
  // still null when the first program is added.
  const list = useRef<HTMLUListElement>(null);
  const expectRow = useNewRow(list, count);

  // Takes a function and not a finished list, so that an edit works on the array that
  // updateSetting hands in rather than on the one this render saw. The spread keeps the other
  // preflight settings.
  const change = (edit: (now: RequiredApp[]) => RequiredApp[]) =>
    updateSetting('preflight', now => ({ ...now, requiredApps: edit(now.requiredApps) }));

  /** The store drops one without a name. */
  function add({ name, exe = '', path = '', reason = '' }: { name: string } & Partial<RequiredApp>) {
    // Comes first, so that a full list gets neither a new program nor the expectation of a row.
    if (tellIfFull(requiredApps, rule.most)) return;
    // Called ahead of the change, so that the row is already expected when it is drawn.
    expectRow();
    // A fresh id keeps two programs with the same name and file apart, as rows are changed and
    // removed by id. New ones go to the end, switched on, with empty strings for the fields not
    // given.
    change(now => [...now, { id: newId('app_'), enabled: true, name, exe, path, reason }]);
  }

  return (
    <section className="preflight-programs">
      <h3>{t('Programs to check')}</h3>
      <MutedText>
        {t(
          "Games and tools your stream needs open, e.g. LurkBait for the !fish command. The check fails if one isn't running and offers to launch it.",
        )}
      </MutedText>
      {value && value.suggestions.length > 0 && (
        <div className="sd-line">
          <span className="sd-hint">{t('Found installed:')}</span>
          {value.suggestions.map(program => (
            <button
              key={program.exe}
              type="button"
              className="ui-btn-secondary ui-btn-sm"
              title={t('Needed for: {reason}', { reason: program.reason })}
              onClick={() => add(program)}
            >
              {program.name}
            </button>
          ))}
        </div>
      )}
      {count === 0 ? (
        <MutedText>
          {t(
            "No programs listed yet. Add one below and the pre-stream check will tell you when it isn't running.",
          )}
        </MutedText>
      ) : (
        <ul ref={list} className="sd-stack">
          {requiredApps.map(program => (
            <ProgramRow
              key={program.id}
              program={program}
              onChange={fields => change(now => changeById(now, program.id, fields))}
              onRemove={() => change(now => removeById(now, program.id))}
            />
          ))}
        </ul>
      )}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          onClick={() => add({ name: t('New program') })}
        >
          {t('Add program')}
        </button>
        <RunningPrograms onAdd={add} />
      </div>
    </section>
  );
}
