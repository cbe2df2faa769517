import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { t } from '../../../i18n/index.ts';
import { BUBBLE_PRESETS } from './words.ts';

/** A button for each ready look. */
export const StylePresets = ({ change }: { change: (fields: Partial<ChatWindow>) => void }) =>
  BUBBLE_PRESETS.map(({ key, name, patch }) => (
    <button key={key} type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => change(patch)}>
      {t(name)}
    </button>
  ));
