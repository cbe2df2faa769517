import { t } from '../../i18n/index.ts';
import { Switch } from './switches.tsx';

interface CommandRowProps {
  /** What the command does, in a word. */
  cmd: string;
  /** What viewers type. */
  value: string;
  onChangeName: (value: string) => void;
  enabled?: boolean;
  /** Without it the command is always on. */
  onToggleEnabled?: (enabled: boolean) => void;
  modOnly?: boolean;
  /** Without it there is no choice of who may use it. */
  onToggleModOnly?: (modOnly: boolean) => void;
}

/** One chat command: its text, whether it works, and for whom. */
export function CommandRow({
  cmd,
  value,
  onChangeName,
  enabled = false,
  onToggleEnabled,
  modOnly = false,
  onToggleModOnly,
}: CommandRowProps) {
  return (
    <div className="sd-command">
      <span className="ui-label">{cmd}</span>
      <input
        className="ui-input"
        aria-label={cmd}
        value={value}
        onChange={event => onChangeName(event.target.value)}
      />
      {onToggleEnabled && (
        <Switch
          checked={enabled}
          onChange={onToggleEnabled}
          ariaLabel={cmd}
          title={enabled ? t('Command is active') : t('Command is disabled')}
        />
      )}
      {onToggleModOnly && (
        <button
          type="button"
          className="sd-chip"
          aria-pressed={modOnly}
          title={modOnly ? t('Mods only') : t('Anyone can use (subject to audience filter)')}
          onClick={() => onToggleModOnly(!modOnly)}
        >
          {t('Mods only')}
        </button>
      )}
    </div>
  );
}
