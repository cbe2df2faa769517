/*
 * Edits what the selected layer shows, with fields that depend on its type: text, emoji, image or
 * avatar. Each field reads the layer from LayerFields and writes straight back through change, so
 * there is no draft to save. Text may hold tokens in braces, which are filled in when the scene
 * plays; they can be typed or added with buttons.
 */
import { msg, verbatim } from '#shared/msg.ts';
import { platformOptions } from '#shared/platforms/list.ts';
import type { SceneElement } from '#shared/settings/customScenes.ts';
import { DockSection, Field, SelectMenu, TokenInput } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';
import { LayerFields } from './fields.ts';

/**
 * In characters, as the browser counts them for maxLength.
 */
const LONGEST_TEXT = 1000;
const LONGEST_ADDRESS = 2000;
/**
 * Counted in code points, not in pictures: a flag is made of two, so four flags fill the eight.
 */
const MOST_EMOJI = 8;
/** Where a viewer's picture can be found by their name. */
const FINDS_PICTURES: readonly string[] = ['twitch', 'tiktok'];

/**
 * Offered while typing, each with a description that is marked here for translation.
 */
const TOKENS = [
  { tok: 'user', desc: msg('Who it is about') },
  { tok: 'platform', desc: msg('Twitch, Kick, TikTok …') },
  { tok: 'event', desc: msg('The kind of event') },
  { tok: 'value', desc: msg('How much. Bits and viewers are a bare number.') },
  { tok: 'giftname', desc: msg('The gift') },
] as const;
/**
 * Buttons for a shorter choice than the list above: giftname can only be typed. The braces are
 * part of what is inserted.
 */
const CHIPS = ['user', 'platform', 'event', 'value'].map(token => `{${token}}`);

/**
 * The buttons append to the end of the text, wherever the cursor stands: "Hi " becomes "Hi
 * {user}".
 */
function TextContent() {
  const {
    section: { text },
    change,
  } = LayerFields.useEdited();
  return (
    <>
      <Field label={t('Text')}>
        <TokenInput
          multiline
          className="scene-text-box"
          tokens={TOKENS}
          maxLength={LONGEST_TEXT}
          value={text}
          onChange={next => change({ text: next })}
        />
      </Field>
      <div className="scene-chips">
        <span className="ui-label">{t('Insert')}</span>
        {CHIPS.map(token => (
          <button
            key={token}
            type="button"
            translate="no"
            title={t('Append {token} to the text', { token })}
            onClick={() => change({ text: text + token })}
          >
            {token}
          </button>
        ))}
      </div>
    </>
  );
}

function Fields() {
  const { section: layer, change } = LayerFields.useEdited();
  // One form for each type of layer. A change of selection to another type swaps the form.
  switch (layer.type) {
    case 'text':
      return <TextContent />;
    case 'emoji':
      return (
        <Field label={t('Emoji')}>
          <input
            type="text"
            className="ui-input scene-emoji-box"
            value={layer.emoji}
            onChange={({ target }) => change({ emoji: [...target.value].slice(0, MOST_EMOJI).join('') })}
          />
        </Field>
      );
    // Spaces around a pasted address are cut off on each change, so none reach the settings.
    case 'image':
      return (
        <Field label={t('Image URL')}>
          <input
            type="url"
            className="ui-input"
            placeholder={verbatim('https://…')}
            maxLength={LONGEST_ADDRESS}
            value={layer.imageUrl}
            onChange={({ target }) => change({ imageUrl: target.value.trim() })}
          />
        </Field>
      );
    // "event" follows whoever started the scene, while a platform looks up that viewer's name
    // there. The list is cut down to platforms where this works, but a choice already stored stays
    // in it, so the menu can still show it.
    case 'avatar':
      return (
        <Field label={t('Source')}>
          <SelectMenu
            size="md"
            value={layer.avatarPlatform}
            options={[
              { value: 'event', label: t('Event viewer (dynamic)') },
              ...platformOptions({ kind: 'streaming', feature: 'events', order: 'chat' }).filter(
                ({ value }) => FINDS_PICTURES.includes(value) || value === layer.avatarPlatform,
              ),
            ]}
            onChange={from => change({ avatarPlatform: from as SceneElement['avatarPlatform'] })}
          />
        </Field>
      );
  }
}

/** What the layer shows. */
export const ContentSection = () => (
  <DockSection dense title={t('Content')}>
    <Fields />
  </DockSection>
);
