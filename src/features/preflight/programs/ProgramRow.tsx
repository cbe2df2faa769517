/*
 * Edits one program of the list: whether it is checked, its name, file, reason and launch path.
 * The row holds no copy of the program; an edit goes up through onChange, and the new values come
 * back as props.
 */
import type { RequiredApp } from '#shared/settings/preflight.ts';
import { DeleteButton, InlineInput, SavedInput, Switch } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { isMac } from '../../../services/system.ts';
import { useStreamerMode } from '../../streamerMode/index.ts';

interface ProgramRowProps {
  program: RequiredApp;
  /**
   * Gets just the fields that changed, such as `{ enabled: false }`, for the owner to merge.
   */
  onChange: (fields: Partial<RequiredApp>) => void;
  /**
   * DeleteButton has already asked for a confirmation by then.
   */
  onRemove: () => void;
}

export function ProgramRow({ program, onChange, onRemove }: ProgramRowProps) {
  // An emptied name falls back to the file name: with "game.exe" as exe, clearing the field saves
  // "game.exe". Without an exe the old name stays.
  const { name, exe, enabled } = program;
  const { hidden } = useStreamerMode();
  // Makes the input for one text field; `key` picks both the value that is read and the field that
  // is written. Every change event is passed on at once with the whole text, unlike the name,
  // which waits for SavedInput's onSave. Of the three fields only the path is masked while
  // `hidden` is set.
  const field = (key: 'exe' | 'path' | 'reason', label: string, placeholder: string, title?: string) => (
    <InlineInput
      // Most programs lie in a folder with the streamer's name.
      type={key === 'path' && hidden ? 'password' : 'text'}
      label={label}
      title={title}
      placeholder={placeholder}
      value={program[key]}
      onChange={({ target }) => onChange({ [key]: String(target.value) })}
    />
  );
  return (
    <li className="sd-well preflight-program">
      <div className="sd-line">
        <Switch
          checked={enabled}
          title={enabled ? t('Checked') : t('Not checked')}
          ariaLabel={t('Check {name}', { name })}
          onChange={on => onChange({ enabled: on })}
        />
        <SavedInput
          ariaLabel={t('Program name')}
          placeholder={t('Name (e.g. LurkBait)')}
          value={name}
          // Without a name it would be gone.
          onSave={typed => onChange({ name: typed || exe || name })}
        />
        <DeleteButton
          title={t('Remove')}
          confirmTitle={t('Click again to remove this program')}
          onConfirm={onRemove}
        />
      </div>
      <div className="preflight-fields">
        {isMac
          ? field(
              'exe',
              t('Program file'),
              'LurkBait Twitch Fishing',
              t('The name shown in Activity Monitor'),
            )
          : field(
              'exe',
              t('Program file'),
              'LurkBait Twitch Fishing.exe',
              t('The .exe name shown in Task Manager, Details'),
            )}
        {field('reason', t('Needed for'), '!fish')}
        {field(
          'path',
          t('Launch from (optional)'),
          isMac ? t('/Applications/Game.app or steam:// link') : t('Path or steam:// link'),
          t("Lets the check's Launch button start it"),
        )}
      </div>
    </li>
  );
}
