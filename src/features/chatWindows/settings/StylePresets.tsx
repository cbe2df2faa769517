/*
 * Offers the ready looks as picture buttons. Each picture is drawn by rowsLook from the current
 * settings with the patch laid over them, so it shows the window's own look in that style. A click
 * sends only the patch.
 */
import './stylePresets.css';
import type { ChatWindow } from '#shared/settings/chatWindows.ts';
import { PictureChoice } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { rowsLook } from '../rows/look.ts';
import { BUBBLE_PRESETS } from './words.ts';

interface StylePresetsProps {
  settings: ChatWindow;
  change: (fields: Partial<ChatWindow>) => void;
}

/**
 * Looks only at the fields in the patch, by strict equality, so patch values must be plain ones.
 * Moving paddingX from 12 to 13 unmarks "bare"; a new bubbleColor does not.
 */
const isUsed = (settings: ChatWindow, patch: Partial<ChatWindow>) =>
  (Object.keys(patch) as (keyof ChatWindow)[]).every(name => settings[name] === patch[name]);

/** Every ready look as a small picture of a row. The one that the window has is marked. */
export const StylePresets = ({ settings, change }: StylePresetsProps) => (
  <div className="sd-pictures style-presets">
    {BUBBLE_PRESETS.map(({ key, name, patch }) => (
      <PictureChoice
        key={key}
        picture={
          <span className="preset-picture" style={rowsLook({ ...settings, ...patch })}>
            <span>
              <i />
              <span />
            </span>
          </span>
        }
        isChosen={isUsed(settings, patch)}
        aria-pressed={isUsed(settings, patch)}
        onClick={() => change(patch)}
      >
        {t(name)}
      </PictureChoice>
    ))}
  </div>
);
