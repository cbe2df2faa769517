/*
 * Lists the badge kinds, each with a colour and a switch for its tint. It keeps no state: an edit
 * builds a new map from value and hands it to onChange, so the owner has to pass the result back
 * in for the change to show.
 */
import './badgeTints.css';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { DockColor, DockSection, DockSwitch } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { BADGE_KINDS, type BadgeKind } from './words.ts';

type Tints = ChatWindow['badgeTints'];
type Tint = Tints[BadgeKind];

/**
 * Used for a badge without an entry. Switching such a badge on stores this colour along with it.
 */
const NO_TINT: Tint = { enabled: false, color: '#f97316' };

interface Props {
  /** A badge without a tint is off. */
  value: Partial<Tints> | undefined;
  onChange: (tints: Partial<Tints>) => void;
}

/** The colour that each badge gives to the message it stands in. */
export function BadgeTintEditor({ value = {}, onChange }: Props) {
  return (
    <DockSection title={t('Per-badge tint')} inset>
      {BADGE_KINDS.map(({ key, label, hint }) => {
        const tint = value[key] ?? NO_TINT;
        // Replaces one entry in a copy and leaves the others alone. Switching off changes only
        // enabled, so the chosen colour is there again later.
        const change = (fields: Partial<Tint>) => onChange({ ...value, [key]: { ...tint, ...fields } });
        return (
          <div key={key} className="badge-tint" data-off={!tint.enabled || undefined}>
            <span title={hint && t(hint)}>{t(label)}</span>
            <div inert={!tint.enabled}>
              <DockColor
                value={tint.color}
                onChange={color => change({ color })}
                ariaLabel={t('{badge} color', { badge: t(label) })}
              />
            </div>
            <DockSwitch value={tint.enabled} onChange={enabled => change({ enabled })} ariaLabel={t(label)} />
          </div>
        );
      })}
    </DockSection>
  );
}
