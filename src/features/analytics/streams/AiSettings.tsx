/*
 * Draws the settings card for AI summaries: the API key, the model and the switch. What is saved
 * comes in through useSetting. The key is written with saveSetting, the other two with
 * updateNestedSetting. Whether a key is saved decides what the switch and the line in the card's
 * head may show.
 */
import { own } from '#shared/settings/rules.ts';
import { AiKey, CollapsibleCard, Field, SelectMenu, SwitchRow } from '../../../components/controls/index.ts';
import { isSourceRun } from '../../../experimental.ts';
import { msg, t } from '../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../live/index.tsx';
import { saveSetting } from '../../../services/api.ts';
import { useAppInfo } from '../../../services/appInfo.ts';

/**
 * The labels are marked with msg here and translated with t while drawing, so they follow the
 * language in use at that time.
 */
const MODELS = [
  { value: 'claude-opus-4-7', label: msg('Claude Opus 4.7'), hint: msg('Most capable') },
  { value: 'claude-sonnet-4-6', label: msg('Claude Sonnet 4.6'), hint: msg('Faster, cheaper') },
  { value: 'claude-haiku-4-5', label: msg('Claude Haiku 4.5'), hint: msg('Cheapest') },
];

/** Whether a language model writes a summary of each stream, in a run from source. */
export function AiSettings() {
  // The hooks stand before the early return because React needs the same hooks in the same order
  // on each draw.
  const info = useAppInfo();
  const analytics = useSetting('analytics');
  const { updateNestedSetting } = useAppWindow();
  if (!isSourceRun(info)) return null;
  const { claudeNarrativeEnabled: isOn, claudeModel: model } = analytics;
  // The page learns that a key exists from this flag, not from the key itself. Anything but true
  // counts as no key.
  const hasKey = own(analytics, 'claudeApiKeyConfigured') === true;
  // A key comes first: if the summaries are still set to on but no key is saved, this says "Off ·
  // optional extra", and the switch below shows off and is disabled. The saved choice isn't
  // changed by that, so it shows again once a key is there.
  const state = hasKey ? (isOn ? t('On · {model}', { model }) : t('Off')) : t('Off · optional extra');

  return (
    <CollapsibleCard
      title={t('AI broadcast summaries')}
      summary={state}
      hintInline={t(
        'Claude writes a short summary of each broadcast in place of the standard one. It gets the title, the numbers, and the top words and emotes: the chat itself stays on this PC. Each summary is written once and kept, so reopening a broadcast costs nothing.',
      )}
    >
      <AiKey
        isSaved={hasKey}
        save={claudeApiKey => saveSetting(['analytics', 'claudeApiKey'], claudeApiKey)}
      />
      <Field label={t('Model')}>
        <SelectMenu
          size="md"
          value={model}
          options={MODELS.map(({ value, label, hint }) => ({ value, label: t(label), hint: t(hint) }))}
          onChange={value => updateNestedSetting('analytics', 'claudeModel', value)}
        />
      </Field>
      <SwitchRow
        label={t('Write a summary after each stream')}
        hintInline={
          hasKey
            ? t("After a Twitch stream it comes 6 to 24 hours later, once the video's views are counted.")
            : t('Save an API key first')
        }
        checked={isOn && hasKey}
        disabled={!hasKey}
        onChange={on => updateNestedSetting('analytics', 'claudeNarrativeEnabled', on)}
      />
    </CollapsibleCard>
  );
}
