/*
 * Offers to have a stream key made by one of the services listed in `MAKERS`, and draws nothing
 * for other platforms. The table drives the card: its fields become the boxes, and what is typed
 * is gathered under their ids and handed to `onMake` in one piece. Nothing is sent from here; the
 * parent puts the values into its save.
 */
import { type KeyboardEvent, useState } from 'react';
import type { DestinationPatch } from '#shared/contract/relay.ts';
import { Field, SecretInput } from '../../../components/controls/index.ts';
import { msg, t } from '../../../i18n/index.ts';

type CreateWith = NonNullable<DestinationPatch['createWith']>;

interface Maker {
  /** Where the service makes the token. */
  where: string;
  /**
   * The `id` becomes the property name in what `onMake` receives, so it has to match the shape of
   * `createWith`.
   */
  fields: readonly { id: string; label: string; isSecret?: boolean }[];
}
/**
 * Keyed by platform id. A new entry is enough to get a card, though the hint under its boxes
 * speaks of "both", which fits two fields.
 */
const MAKERS: Readonly<Record<string, Maker>> = {
  mux: {
    where: msg('Mux → Settings → Access Tokens → Generate new token, with Mux Video read and write.'),
    fields: [
      { id: 'tokenId', label: msg('Token ID') },
      { id: 'tokenSecret', label: msg('Token Secret'), isSecret: true },
    ],
  },
  cloudflare: {
    where: msg(
      'Cloudflare → My Profile → API Tokens → Create Token, with Stream edit access. The account ID is on the right side of your dashboard.',
    ),
    fields: [
      { id: 'accountId', label: msg('Account ID') },
      { id: 'apiToken', label: msg('API token'), isSecret: true },
    ],
  },
};

interface MakeKeyCardProps {
  platform: string;
  label: string;
  isSaving: boolean;
  onMake: (values: CreateWith) => void;
}

/** Two video services make a stream key by themselves, with a token that is used once. */
export function MakeKeyCard({ platform, label, isSaving, onMake }: MakeKeyCardProps) {
  const [values, setValues] = useState<Record<string, string>>({});
  // `hasOwn` keeps a platform id that equals an inherited name, such as "constructor", from
  // finding something on the object's prototype.
  const maker = Object.hasOwn(MAKERS, platform) ? MAKERS[platform] : undefined;
  if (!maker) return null;
  // A box with nothing but spaces counts as empty, and one not touched yet is undefined, which
  // counts the same.
  const isFull = maker.fields.every(({ id }) => values[id]?.trim());
  // Text past 300 characters is cut off, for typing and pasting alike.
  const type = (id: string) => (text: string) => setValues({ ...values, [id]: text.slice(0, 300) });
  // The cast silences the compiler, so a wrong field id in `MAKERS` would show only when the
  // request is made.
  const make = () => onMake(values as unknown as CreateWith);

  /** The form around it would save without a key. */
  function onKeyDown(event: KeyboardEvent) {
    const isInBox = event.target instanceof HTMLInputElement;
    // Enter on the button keeps its usual effect, and an Enter that only confirms a character in
    // an input method is left alone.
    if (event.key !== 'Enter' || event.nativeEvent.isComposing || !isInBox) return;
    // Stands before the check for full boxes, so Enter in a half-filled card does nothing at all
    // and doesn't submit the form around it.
    event.preventDefault();
    if (isFull && !isSaving) make();
  }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: its boxes share what Enter does.
    <div className="sd-well sd-stack" onKeyDown={onKeyDown}>
      <b>{t('Make the stream key for me')}</b>
      <p className="sd-hint">
        {t(maker.where)} {t('The token is used once to make a live input, then forgotten.')}
      </p>
      {maker.fields.map(({ id, label: name, isSecret }) => (
        <Field key={id} label={t(name)}>
          {isSecret ? (
            <SecretInput saved={false} value={values[id] ?? ''} onChange={type(id)} />
          ) : (
            <input
              className="ui-input"
              autoComplete="off"
              spellCheck={false}
              value={values[id] ?? ''}
              onChange={({ target }) => type(id)(target.value)}
            />
          )}
        </Field>
      ))}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={isSaving || !isFull}
          onClick={make}
        >
          {isSaving
            ? t('Asking {name}…', { name: label })
            : t('Make a live input on {name}', { name: label })}
        </button>
        {!isFull && !isSaving && (
          <span className="sd-hint">{t('Fill in both boxes above to make the key.')}</span>
        )}
      </div>
      <p className="sd-hint">{t('Or paste a key you already have below.')}</p>
    </div>
  );
}
