/*
 * Opens the kit's dialogs, questions and toasts from a row of buttons. One piece of state names
 * the open dialog, so the three that depend on it can't be open together, and closing means
 * clearing the name. "Form dialog" and "Busy dialog" are one component in two conditions. The
 * question and the toasts go through plain function calls instead, and need the page to carry
 * ConfirmDialog and Toaster.
 */
import { useState } from 'react';
import { Field, SelectMenu, TagListInput } from '../../../src/components/controls/index.ts';
import { askConfirm, ConfirmFormDialog, Modal, toast } from '../../../src/components/layers/index.ts';
import { t } from '../../../src/i18n/index.ts';
import { Held } from './States.tsx';

export function Layers() {
  // Empty for none, else the text of the button that was pressed. The comparisons below repeat
  // these texts, so a button renamed on its own would open nothing. Confirming "Form dialog" sets
  // "Busy dialog": the dialog stays open, its error becomes false and busy becomes true.
  const [open, setOpen] = useState('');
  const [answer, setAnswer] = useState('');
  // One string serves as label and as name to open, which keeps the two from drifting apart.
  const opener = (name: string) => (
    <button type="button" className="ui-btn-secondary" onClick={() => setOpen(name)}>
      {name}
    </button>
  );
  const close = () => setOpen('');

  return (
    <section>
      <h2>Layers</h2>
      <div className="line">
        {opener('Dialog')}
        {opener('Form dialog')}
        {opener('Busy dialog')}
        <button
          type="button"
          className="ui-btn-secondary"
          onClick={async () => {
            // The handler waits here until the question is settled; until then the output keeps
            // the previous answer.
            const yes = await askConfirm({
              title: 'Delete “Late night”?',
              body: 'OBS keeps showing its last picture until you remove the source.\n\nThis can’t be undone.',
              confirmLabel: t('Delete'),
              danger: true,
            });
            // Turned into text because React draws nothing for a bare true or false.
            setAnswer(String(yes));
          }}
        >
          Question
        </button>
        <output aria-label="Answer">{answer}</output>
        <button
          type="button"
          className="ui-btn-secondary"
          onClick={() => toast(t('Your changes are saved.'), 'success')}
        >
          Toast
        </button>
        <button type="button" className="ui-btn-secondary" onClick={() => toast("Couldn't reach OBS.")}>
          Error toast
        </button>
      </div>
      <Modal open={open === 'Dialog'} onClose={close} labelledBy="dialog-title">
        <div className="sd-dialog">
          <h2 id="dialog-title">{t('Message style')}</h2>
          <p>{t('Moderators, subscribers and VIPs keep theirs.')}</p>
          <div style={{ display: 'grid', gap: 16, marginTop: 20 }}>
            <Field label="Name">
              <input className="ui-input" defaultValue="" />
            </Field>
            <Held start="a">
              {(value, set) => (
                <Field
                  label={t('Who is read aloud')}
                  hint={t('Moderators, subscribers and VIPs keep theirs.')}
                >
                  <SelectMenu
                    size="md"
                    value={value}
                    onChange={set}
                    options={[
                      { value: 'a', label: t('Everyone') },
                      { value: 'b', label: t('Followers') },
                      { value: 'c', label: t('Subscribers') },
                    ]}
                  />
                </Field>
              )}
            </Held>
            <Held<string[]> start={[]}>
              {(value, set) => (
                <TagListInput label="Words" value={value} suggestions={['Hydrate', 'Hype']} onChange={set} />
              )}
            </Held>
          </div>
          <div className="sd-dialog-buttons">
            <button type="button" className="ui-btn-secondary" onClick={close}>
              {t('Close')}
            </button>
          </div>
        </div>
      </Modal>
      <ConfirmFormDialog
        open={open === 'Form dialog' || open === 'Busy dialog'}
        title={t('Reset to defaults')}
        body={t('Moderators, subscribers and VIPs keep theirs.')}
        error={open === 'Form dialog' && t('Twitch asks you to sign in again.')}
        busy={open === 'Busy dialog'}
        danger
        onConfirm={() => setOpen('Busy dialog')}
        onClose={close}
      />
    </section>
  );
}
