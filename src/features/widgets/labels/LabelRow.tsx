/*
 * Draws one label's row: its name, a switch, and a box for its words that is open while the label
 * is on or while the streamer asks for it. Template and switch state belong to the parent and
 * return through callbacks; the row itself remembers just whether the box was opened by hand and
 * whether it was emptied.
 */
import { useState } from 'react';
import { type LABEL_KINDS, usualLabel } from '#shared/labels.ts';
import { Switch, withName } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';

interface LabelRowProps {
  kind: (typeof LABEL_KINDS)[number];
  template: string;
  isShown: boolean;
  onTemplate: (template: string) => void;
  onShown: (isShown: boolean) => void;
}

/** One of the app's own labels: whether it stands among the others, and its words. */
export function LabelRow({ kind, template, isShown, onTemplate, onShown }: LabelRowProps) {
  // Counts just while the label is off, since a label that is on shows its box anyway.
  const [isOpen, setOpen] = useState(false);
  // An empty box stands for the usual words, and stays empty while others are typed.
  const [isEmpty, setEmpty] = useState(false);
  const name = t(kind.name);
  // As it stands on stream.
  const usual = viewerWords.t(usualLabel(kind));
  return (
    <li className="label-row">
      <div>
        <span data-on={isShown || undefined}>{name}</span>
        {!isShown && (
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            aria-expanded={isOpen}
            aria-label={withName(isOpen ? t('Done') : t('Edit text'), name)}
            onClick={() => setOpen(!isOpen)}
          >
            {isOpen ? t('Done') : t('Edit text')}
          </button>
        )}
        <Switch
          ariaLabel={name}
          title={
            isShown
              ? t('In the All labels source')
              : t('Not in the All labels source (still works as its own source)')
          }
          checked={isShown}
          onChange={onShown}
        />
      </div>
      <Collapse show={isShown || isOpen} gap={6}>
        <input
          className="ui-input"
          aria-label={t('{name} text', { name })}
          placeholder={usual}
          value={isEmpty ? '' : template === kind.template ? usual : template}
          onChange={({ target }) => {
            // Clearing the box stores `kind.template`, which would put the usual words straight
            // back under the cursor. The flag keeps the box blank, with those words as its
            // placeholder, until something is typed.
            setEmpty(target.value === '');
            // An empty text never reaches the parent from here: the built-in template goes in its
            // place.
            onTemplate(target.value || kind.template);
          }}
        />
        {kind.key === 'timer' && (
          <p className="sd-hint">{t('Shows whichever timer is running. Set timers up on the Timer page.')}</p>
        )}
      </Collapse>
    </li>
  );
}
