/*
 * Lists the Discord webhooks from the settings and lets each be named, linked, tested and deleted.
 * The card owns all writing: rows report changed fields, and the card applies them by id to the
 * current list. A row keeps only the progress and result of its own test. A saved link is present
 * here just as a mask, which is why the field, the check and the test each treat it apart from a
 * typed one.
 */
import { Plus } from 'lucide-react';
import { useRef, useState } from 'react';
import { changeById, removeById } from '#shared/byId.ts';
import { looksLikeWebhookUrl } from '#shared/discordLink.ts';
import { verbatim } from '#shared/msg.ts';
import { SECRET_MASK } from '#shared/secretMask.ts';
import type { DiscordWebhook } from '#shared/settings/actions.ts';
import { DeleteButton, MutedText, SecretInput, useNewRow } from '../../../components/controls/index.ts';
import { SwapLabel } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { type ApiError, apiRequest } from '../../../services/api.ts';
import { say } from '../../../services/say.ts';
import { newActionId } from '../actions.ts';

const LINK_START = verbatim('https://discord.com/api/webhooks/');

interface WebhookRowProps {
  webhook: DiscordWebhook;
  onChange: (fields: Partial<DiscordWebhook>) => void;
  onDelete: () => void;
}

function WebhookRow({ webhook: { id, name, url }, onChange, onDelete }: WebhookRowProps) {
  const [isBusy, setBusy] = useState(false);
  const [result, setResult] = useState<{ ok: boolean; text: string } | null>(null);
  // The mask stands in for a link that is already stored. The field is then shown empty and marked
  // as saved, so the mask itself never appears as text to edit.
  const isSaved = url === SECRET_MASK;
  // An empty link is not wrong, since a new row starts with one, and the mask is exempt because it
  // is no link and would fail the check.
  const isWrong = url.trim() !== '' && !isSaved && !looksLikeWebhookUrl(url);

  async function test() {
    setBusy(true);
    // Takes away the former result, so it cannot be read as the outcome of the test now running.
    setResult(null);
    try {
      // For a saved link the id alone is sent, since only the mask is known here. A typed link
      // goes along with it, so the test uses what is in the field.
      await apiRequest('POST /api/discord/test', {
        body: { webhookId: id, ...(!isSaved && { url }) },
      });
      setResult({ ok: true, text: t('Sent: check your Discord channel') });
    } catch (error) {
      // Without a status no answer came back, which is told as the app being out of reach. With
      // one, the answer's own message is preferred and the general sentence fills in when it is
      // empty.
      const { status, message } = error as ApiError;
      const text = status
        ? message || t("The test didn't go through")
        : t("Couldn't reach Sendaro to send the test. Is the app still running?");
      setResult({ ok: false, text });
    }
    // Reached after success and failure alike, because the catch above does not throw again.
    setBusy(false);
  }

  // Either false or the sentence to show. It is visible as soon as the link is wrong, but spoken
  // only when focus leaves a control in the row, and a test result takes its place on screen.
  const refusal =
    isWrong && t("This isn't a Discord webhook link. It should start with {start}", { start: LINK_START });
  return (
    <li>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: told once the link is typed, and not over its first letter. */}
      <div className="sd-line webhook-row" onBlur={() => refusal && say(refusal)}>
        <input
          className="ui-input"
          aria-label={t('Webhook name')}
          placeholder={t('Name')}
          value={name}
          onChange={({ target }) => onChange({ name: target.value })}
        />
        <SecretInput
          ariaLabel={t('Webhook URL')}
          placeholder={`${LINK_START}…`}
          saved={isSaved}
          value={isSaved ? '' : url}
          onChange={link => {
            // A result belongs to the link it was tested with, so any edit of the link drops it.
            setResult(null);
            onChange({ url: link });
          }}
        />
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isBusy || !url.trim()}
          title={
            url.trim()
              ? t('Post one short test message to this channel')
              : t('Paste the webhook link first, then you can send a test')
          }
          onClick={test}
        >
          <SwapLabel active={isBusy ? 1 : 0} labels={[t('Send test'), t('Sending...')]} />
        </button>
        <DeleteButton
          title={t('Delete webhook')}
          confirmTitle={t('Click again to delete this webhook')}
          onConfirm={onDelete}
        />
      </div>
      {result ? (
        <span className="sd-told" data-ok={result.ok} role="status">
          {result.text}
        </span>
      ) : (
        refusal && <span className="sd-told">{refusal}</span>
      )}
    </li>
  );
}

/** Channels of the streamer's Discord server that actions may post to. */
export function DiscordCard() {
  const { updateSetting } = useAppWindow();
  const { webhooks } = useSetting('actions').discord;
  // Takes a function rather than a finished list, so each edit builds on the settings as they are
  // at that moment and not on the list last rendered. `discord` is rebuilt from `webhooks` alone;
  // a further field there would have to be carried over.
  const change = (edit: (now: DiscordWebhook[]) => DiscordWebhook[]) =>
    updateSetting('actions', now => ({ ...now, discord: { webhooks: edit(now.discord.webhooks) } }));
  const list = useRef<HTMLUListElement>(null);
  const expectRow = useNewRow(list, webhooks.length);
  const addText = t('Add webhook');

  function add() {
    // Called before the change, while the list still has its old length.
    expectRow();
    // The empty link keeps the test button disabled and raises no refusal until something is
    // typed.
    change(now => [...now, { id: newActionId(), name: t('New webhook'), url: '' }]);
  }

  return (
    <>
      <header className="sd-line">
        <h2 className="ui-section-title action-grow">{t('Discord webhooks')}</h2>
        <button type="button" className="ui-btn-secondary ui-btn-sm" title={addText} onClick={add}>
          <Plus size={14} aria-hidden="true" />
          {addText}
        </button>
      </header>
      <MutedText>{t('Discord: Channel → Integrations → Webhooks → New Webhook → Copy URL.')}</MutedText>
      {webhooks.length === 0 ? (
        <MutedText>
          {t(
            'No webhooks yet. Add one, then paste its URL here so a "Discord webhook" event has somewhere to post.',
          )}
        </MutedText>
      ) : (
        <ul ref={list} className="sd-stack">
          {webhooks.map(webhook => (
            <WebhookRow
              key={webhook.id}
              webhook={webhook}
              onChange={fields => change(now => changeById(now, webhook.id, fields))}
              onDelete={() => change(now => removeById(now, webhook.id))}
            />
          ))}
        </ul>
      )}
    </>
  );
}
