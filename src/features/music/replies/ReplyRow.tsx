/*
 * Draws one reply as a line with a switch and a name that unfolds an editor. The text being typed
 * goes through useReply, which gives what the box now says and the props for the box, and passes
 * the text to save back as a change of the template. The preview is made from what the box says,
 * so it can run ahead of the saved text. While the row is closed the preview stands beside the
 * name, and when open it moves below the box.
 */
import { useState } from 'react';
import { Switch, TokenInput } from '../../../components/controls/index.ts';
import { useReply } from '../../../components/controls/useReply.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { previewOf, type Reply } from './catalogue.ts';

/**
 * What is saved for one reply. The text is kept apart from the switch, so turning a reply off
 * doesn't lose its wording.
 */
export interface ReplyText {
  enabled: boolean;
  template: string;
}

interface ReplyRowProps {
  reply: Reply;
  text: ReplyText;
  /**
   * Gets just the field that changed, either enabled or template. The parent must merge it with
   * the rest.
   */
  onChange: (fields: Partial<ReplyText>) => void;
}

/** One answer: whether it is sent, and how it reads. */
export function ReplyRow({ reply, text: { enabled, template }, onChange }: ReplyRowProps) {
  const { label, tokens } = reply;
  // The box props are spread last into the input below, so they win over anything of the same name
  // set there.
  const { said, box } = useReply(template, next => onChange({ template: next }));
  const [isOpen, setOpen] = useState(false);
  // Blank or all-space text gives an empty string, which is falsy, so both places that show the
  // preview leave it out.
  const preview = said.trim() && previewOf(reply, said);
  // With undefined React leaves the data-off attribute out altogether, so a style can ask whether
  // it is there. A value of false would be written out as "false".
  return (
    <li className="sd-well reply" data-off={!enabled || undefined}>
      <div className="sd-line">
        <Switch
          checked={enabled}
          ariaLabel={t(label)}
          title={enabled ? t('This reply is on') : t('This reply is off')}
          onChange={on => onChange({ enabled: on })}
        />
        <button
          type="button"
          className="reply-name"
          title={t('Edit this reply')}
          aria-expanded={isOpen}
          onClick={() => setOpen(!isOpen)}
        >
          <b>{t(label)}</b>
          {!isOpen && preview && (
            <span className="sd-hint" translate="no">
              {preview}
            </span>
          )}
        </button>
      </div>
      <Collapse show={isOpen} gap={10}>
        <div className="sd-stack">
          {tokens.length > 0 && (
            <p className="sd-hint">
              {t('Words in {braces} are filled in for you:', { braces: '{braces}' })}{' '}
              <code>{tokens.map(({ tok }) => `{${tok}}`).join(' ')}</code>
            </p>
          )}
          <TokenInput
            multiline
            ariaLabel={t('Message: {reply}', { reply: t(label) })}
            placeholder={t('Message: type {open} for tokens', { open: '{' })}
            tokens={tokens}
            {...box}
          />
          {preview && (
            <p className="sd-hint" translate="no">
              <b>Sendaro Bot:</b> {preview}
            </p>
          )}
        </div>
      </Collapse>
    </li>
  );
}
