import './lookEditor.css';
import { Check } from 'lucide-react';
import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { CollapsibleCard, Field, ResetConfirm } from '../controls/index.ts';
import { ColorRow } from './ColorRow.tsx';
import { applyPillPreset, matchPillPreset, PILL_COLOR_PRESETS, type ThemeKeys } from './colorThemes.ts';
import { FontSelect } from './FontSelect.tsx';

type Look = Readonly<Record<string, unknown>>;
type Patch = Record<string, string>;

interface ThemesProps {
  look: Look;
  themeKeys: ThemeKeys;
  onChange: (patch: Patch) => void;
}

/** Sets the colours of a look in one click. */
export function LookThemePresets({ look, themeKeys, onChange }: ThemesProps) {
  const worn = matchPillPreset(look, themeKeys);
  return (
    <div className="look-themes">
      {PILL_COLOR_PRESETS.map(theme => {
        const { name, plate, accent, text } = theme;
        const label = t(theme.label);
        return (
          <button
            key={name}
            type="button"
            aria-pressed={name === worn}
            title={t('{name} colors', { name: label })}
            style={{ '--plate': plate, '--accent-dot': accent, '--words': text }}
            onClick={() => onChange(applyPillPreset(theme, themeKeys, look))}
          >
            <i />
            <i />
            <span>{label}</span>
            {name === worn && <Check size={13} strokeWidth={3} aria-hidden="true" />}
          </button>
        );
      })}
    </div>
  );
}

interface LookEditorProps {
  /** Under it the card remembers whether it was open. */
  id: string;
  look: Look;
  /** Given what has changed, by the names that it has in the look. */
  onChange: (patch: Patch) => void;
  title?: string;
  hint?: string;
  /** What the colours are called that a theme sets. Without it there are no themes. */
  themeKeys?: ThemeKeys;
  colors?: readonly { key: string; label: string; hint?: string }[];
  /** Empty for a look without a font. */
  fontKey?: string;
  onReset?: () => void;
  resetLabel?: string;
  /** Stands between the font and the colours. */
  children?: ReactNode;
  after?: ReactNode;
}

/** The card in which every overlay gets its font and colours. */
export function LookEditor({
  id,
  look,
  onChange,
  title = t('Look'),
  hint,
  themeKeys,
  colors = [],
  fontKey = 'fontFamily',
  onReset,
  resetLabel = t('Reset look to defaults'),
  children,
  after,
}: LookEditorProps) {
  const textOf = (key: string) => String(look[key] ?? '');
  const wornName = themeKeys && matchPillPreset(look, themeKeys);
  const worn = PILL_COLOR_PRESETS.find(({ name }) => name === wornName);
  const swatches = colors.map(({ key }) => textOf(key)).filter(Boolean);
  return (
    <CollapsibleCard
      id={id}
      title={title}
      hint={hint}
      summary={worn ? t(worn.label) : fontKey && <span translate="no">{textOf(fontKey)}</span>}
    >
      {themeKeys && (
        <Field
          label={t('Color theme')}
          hint={t('Sets the colors below in one click. Change any of them after.')}
        >
          <LookThemePresets look={look} themeKeys={themeKeys} onChange={onChange} />
        </Field>
      )}
      {fontKey && (
        <Field label={t('Font')}>
          <FontSelect value={textOf(fontKey) || undefined} onChange={font => onChange({ [fontKey]: font })} />
        </Field>
      )}
      {children}
      {colors.map(({ key, label, hint: about }) => (
        <ColorRow
          key={key}
          label={label}
          hint={about}
          value={textOf(key)}
          swatches={swatches}
          onChange={color => onChange({ [key]: color })}
        />
      ))}
      {after}
      {onReset && <ResetConfirm label={resetLabel} onConfirm={onReset} />}
    </CollapsibleCard>
  );
}
