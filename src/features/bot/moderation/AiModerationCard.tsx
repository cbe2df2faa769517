/*
 * Draws the settings for the AI check of chat: key, model, strictness, categories, the streamer's
 * own rules and the penalty. Ordinary fields are saved through `change`, which merges them into
 * the newest AI settings. The key takes a separate path through saveSetting, and the page learns
 * only whether one exists. The test form at the end receives the current settings and that same
 * fact.
 */
import { useState } from 'react';
import { own } from '#shared/settings/rules.ts';
import {
  AiKey,
  CollapsibleCard,
  SegmentedControl,
  SelectMenu,
  Tick,
} from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { saveSetting } from '../../../services/api.ts';
import { optionsOf } from '../parts/choices.ts';
import { BotRow } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import { AiTest } from './AiTest.tsx';
import { CATEGORIES, MODELS, STRICTNESS } from './aiChoices.ts';
import { type AutoMod, hasLadder } from './filters.ts';
import { Penalty } from './Penalty.tsx';
import { Unchecked } from './Unchecked.tsx';

/** A second look at chat, by a language model. */
export function AiModerationCard() {
  const { bot, patchIn } = useBot();
  const { ai } = bot.autoMod;
  // Remembers that a key was saved while this card is open, so the card needn't wait for the
  // settings to report it.
  const [hasNewKey, setHasNewKey] = useState(false);
  // Either source is enough: a key saved just now, or the flag in the settings. The flag must be
  // exactly `true`, so a missing one counts as no key.
  const hasKey = hasNewKey || own(ai, 'aiApiKeyConfigured') === true;
  // Spreads the newest `ai` object under the changed fields. It merges one level deep, so a nested
  // object such as `categories` has to be passed whole.
  const change = (fields: Partial<AutoMod['ai']>) =>
    patchIn('autoMod', newest => ({ ai: { ...newest.ai, ...fields } }));
  // If the stored value matches no known level, the second one is shown. The hint and the control
  // both use `level`, so they agree, and nothing is saved until a choice is made.
  const level = STRICTNESS.find(({ value }) => value === ai.strictness) ?? STRICTNESS[1];

  // Each category tick builds its patch from the newest `categories` instead of calling `change`.
  // Two ticks set one after the other then both hold, whereas spreading the drawn `ai.categories`
  // could put the first one back. The warning about unchecked viewers appears only while AI
  // moderation is on.
  return (
    <CollapsibleCard
      id="modAi"
      title={t('AI moderation')}
      toggle={{ name: t('AI moderation on'), isOn: ai.enabled, turn: enabled => change({ enabled }) }}
      hintInline={t(
        "A second check by a Claude model that understands sarcasm and teasing, so it catches what the filters can't, like rage bait or subtle harassment. It only sees messages the filters let through, and a message it flags shows briefly before it is removed.",
      )}
    >
      {ai.enabled && <Unchecked exempt={ai.exempt} />}
      <AiKey
        isSaved={hasKey}
        save={apiKey => saveSetting(['sendaroBot', 'autoMod', 'ai', 'apiKey'], apiKey)}
        onSaved={() => setHasNewKey(true)}
      />
      <BotRow
        label={t('Model')}
        description={t('Haiku is the cheapest and fastest, and plenty for moderation.')}
      >
        <SelectMenu
          size="md"
          value={ai.model}
          options={optionsOf(MODELS)}
          onChange={model => change({ model })}
        />
      </BotRow>
      <BotRow label={t('Strictness')} description={t(level.hint)}>
        <SegmentedControl
          value={level.value}
          options={STRICTNESS.map(({ value, label }) => ({ value, label: t(label) }))}
          onChange={strictness => change({ strictness })}
        />
      </BotRow>
      <BotRow wide label={t('Flag')}>
        <div className="sd-ticks">
          {CATEGORIES.map(({ value, label, hint }) => (
            <Tick
              key={value}
              label={t(label)}
              hint={t(hint)}
              checked={ai.categories[value]}
              onChange={on =>
                patchIn('autoMod', newest => ({
                  ai: { ...newest.ai, categories: { ...newest.ai.categories, [value]: on } },
                }))
              }
            />
          ))}
        </div>
      </BotRow>
      <BotRow
        wide
        label={t('Your own rules')}
        description={t(
          'Optional. For example: no politics, or allow heavy gaming trash talk. These come first.',
        )}
      >
        <textarea
          className="ui-input"
          rows={3}
          maxLength={2000}
          placeholder={t('Extra rules for the moderator')}
          value={ai.customInstructions}
          onChange={({ target }) => change({ customInstructions: target.value })}
        />
      </BotRow>
      <Penalty
        rule={ai}
        hasLadder={hasLadder(bot.autoMod)}
        exemptHint={t('These viewers (and you) skip AI moderation.')}
        ownHint={t('Use the action below instead of the escalation ladder.')}
        onChange={change}
      />
      <AiTest ai={ai} hasKey={hasKey} />
    </CollapsibleCard>
  );
}
