/*
 * Builds the page for the word filter: its switches, its word lists (presets), the rules of the
 * active list and a box to test them. All cards are drawn from the one censor setting read in
 * CensorTab. The switches and the preset card hand a complete new censor to change, while the
 * rules card updates the setting through a function of its old value. The list logic itself comes
 * from the helpers in lists.ts, which return new values for the cards to store.
 */
import './censor.css';
import { useCallback } from 'react';
import {
  type Censor,
  type CensorPreset,
  type CensorRule,
  CLEAN_PRESET,
  MOST_PRESETS,
  rulesAmong,
} from '#shared/settings/censor.ts';
import {
  ConfirmButton,
  Field,
  fullText,
  MutedText,
  SavedInput,
  SectionCard,
  SegmentedControl,
  SelectMenu,
  SwitchRow,
} from '../../../../components/controls/index.ts';
import { toast } from '../../../../components/layers/index.ts';
import { isSourceRun } from '../../../../experimental.ts';
import { t, viewersLanguage } from '../../../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../../../live/index.tsx';
import { useStreamAppWords } from '../../../../live/useStreamAppWords.ts';
import { useAppInfo } from '../../../../services/appInfo.ts';
import { ChatSource } from '../TabEnd.tsx';
import { CensorTester } from './CensorTester.tsx';
import { CensorWordAdder } from './CensorWordAdder.tsx';
import {
  activePreset,
  addPreset,
  addRuleSafe,
  changePreset,
  changeRules,
  presetsOf,
  removePreset,
} from './lists.ts';
import { RuleList } from './RuleList.tsx';

/**
 * What change gets replaces the whole setting, so a caller has to spread the current censor and
 * alter just its own field; a bare patch would drop the presets.
 */
interface CardProps {
  censor: Censor;
  change: (censor: Censor) => void;
}

/**
 * Enabled and mode can be changed at any time. The two switches for chat and TTS are disabled
 * while the censor is off but keep showing their stored values, which count again once it is back
 * on.
 */
function SwitchesCard({ censor, change }: CardProps) {
  const { enabled, mode, censorChar, affectChat, affectTts } = censor;
  // The id 'other' stands for an app without a name to show, so the hint for the chat switch then
  // leaves the name out.
  const { id, name } = useStreamAppWords();
  // An empty setting shows as '*'. In the box, typing # behind * gives "*#"; taking out the old
  // star leaves "#", which is stored. Clearing the box stores '*'. The text is spread into code
  // points before the first is taken, so an emoji made of two UTF-16 units is not cut in half.
  const star = censorChar || '*';
  return (
    <SectionCard
      title={t('Censor')}
      hint={t(
        'Filter words from the chat overlay and from what TTS speaks. The VR overlay ALWAYS shows raw text so you can read what was actually typed.',
      )}
    >
      <SwitchRow
        label={t('Enable censor')}
        hintInline={t('When off, chat shows exactly as typed.')}
        checked={enabled}
        onChange={on => change({ ...censor, enabled: on })}
      />
      <Field
        label={t('Mode')}
        hint={
          <>
            {t('Replace: swap words for funny alternatives (e.g. fuck → frick).')}
            <br />
            {t('Censor: blank words with the censor character.')}
          </>
        }
      >
        <SegmentedControl
          value={mode}
          options={[
            { value: 'replace', label: t('Replace') },
            { value: 'censor', label: t('Censor [mode]') },
          ]}
          onChange={next => change({ ...censor, mode: next })}
        />
      </Field>
      {mode === 'censor' && (
        <Field
          label={t('Censor character')}
          hint={t("Repeated to match the original word length. e.g. 'fuck' → '****'.")}
        >
          <input
            className="ui-input censor-character"
            value={star}
            // The box is always full: what is typed takes the old one's place.
            onChange={({ target }) =>
              change({ ...censor, censorChar: [...target.value.replace(star, '')][0] ?? '*' })
            }
          />
        </Field>
      )}
      <SwitchRow
        label={t('Affect chat overlay')}
        hintInline={
          id === 'other'
            ? t('The browser source: what your viewers see.')
            : t('The {app} browser source: what your viewers see.', { app: name })
        }
        checked={affectChat}
        disabled={!enabled}
        onChange={on => change({ ...censor, affectChat: on })}
      />
      <SwitchRow
        label={t('Affect TTS')}
        hintInline={t('Text-to-speech readout.')}
        checked={affectTts}
        disabled={!enabled}
        onChange={on => change({ ...censor, affectTts: on })}
      />
      {isSourceRun(useAppInfo()) && (
        <MutedText>
          {t('The VR overlay always shows chat as typed, so you can see what people really wrote.')}
        </MutedText>
      )}
    </SectionCard>
  );
}

/** The built-in list has a name in each language, until the streamer gives it one. */
const nameOf = ({ name }: CensorPreset) => (name === CLEAN_PRESET.name ? t('Bad words') : name);

/**
 * Picks, names, adds, resets and deletes word lists. Apart from picking, which only sets
 * activePresetId, each change is worked out by a helper from lists.ts. Renaming, resetting and
 * deleting name no preset, as they act on the active one.
 */
function PresetCard({ censor, change }: CardProps) {
  const presets = presetsOf(censor);
  const active = activePreset(censor);

  // addPreset returns nothing when no further list fits. The setting is then left alone and the
  // user is told about the limit, MOST_PRESETS.
  function add() {
    const next = addPreset(censor, t('New preset'));
    if (next) change(next);
    else toast.error(fullText(MOST_PRESETS));
  }

  // The reset button goes by the preset's id, while the "(built-in)" label goes by its builtin
  // flag, so a list without the flag can still be reset. A reset takes over the fields of
  // CLEAN_PRESET, keeps the current name and clears removed. Deleting is disabled for the last
  // preset, as the page needs an active one.
  return (
    <SectionCard
      title={t('Preset')}
      hint={t(
        "Each preset is its own word list. Built-in presets (like Bad words) refresh from defaults on every app launch so new shipped words reach you automatically. Editing any rule on a built-in preset turns it into a custom preset that stops auto-refreshing: your edits survive updates from then on. Click '+ New preset' to start a custom list from scratch.",
      )}
    >
      <Field label={t('Active preset')}>
        <SelectMenu
          size="md"
          value={active.id}
          options={presets.map(preset => {
            // The same nameOf is used for the name box, so a list is called alike in both places.
            const name = nameOf(preset);
            return { value: preset.id, label: preset.builtin ? t('{name} (built-in)', { name }) : name };
          })}
          onChange={id => change({ ...censor, activePresetId: id })}
        />
      </Field>
      <Field label={t('Preset name')}>
        <SavedInput
          value={nameOf(active)}
          // A list without a name would be called by its id.
          clean={typed => typed.trim().slice(0, 100) || nameOf(active)}
          onSave={name => change(changePreset(censor, { name }))}
        />
      </Field>
      <div className="sd-line censor-buttons">
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={add}>
          {t('+ New preset')}
        </button>
        {active.id === CLEAN_PRESET.id && (
          <ConfirmButton
            className="ui-btn-secondary ui-btn-sm"
            ariaLabel={t('Reset to default')}
            title={t('Put back the built-in word list. Words you added to it will be lost.')}
            confirmContent={t('Click again to reset')}
            onConfirm={() =>
              change(changePreset(censor, { ...CLEAN_PRESET, name: active.name, removed: undefined }))
            }
          >
            {t('Reset to default')}
          </ConfirmButton>
        )}
        <ConfirmButton
          className="ui-btn-danger ui-btn-sm"
          title={presets.length > 1 ? t('Delete the active preset') : t("Can't delete the last preset")}
          confirmContent={t('Click again to confirm')}
          disabled={presets.length <= 1}
          onConfirm={() => change(removePreset(censor))}
        >
          {t('Delete')}
        </ConfirmButton>
      </div>
    </SectionCard>
  );
}

/**
 * Takes no change function, unlike the other cards: rule edits go through updateSetting with an
 * updater.
 */
function RulesCard({ censor }: { censor: Censor }) {
  const { updateSetting } = useAppWindow();
  const preset = activePreset(censor);
  // The rules that rulesAmong picks from the preset for the viewers' language. The count in the
  // title and the list show these, while CensorWordAdder is given the preset's own rules.
  const caught = rulesAmong(viewersLanguage(), preset);
  // Any mode other than 'censor' is treated as replacing.
  const replaces = censor.mode !== 'censor';
  // The updater starts from the setting's value at the time of the write, not from the one this
  // card was drawn with, so edits in quick succession build on each other. useCallback keeps the
  // same function for RuleList as long as updateSetting stays the same.
  const edit = useCallback(
    (change: (rules: readonly CensorRule[]) => readonly CensorRule[]) =>
      updateSetting('censor', old => changeRules(old, change)),
    [updateSetting],
  );

  // The new rule is checked against the preset's rules and the caught ones, and stored only if the
  // result is ok. The result is returned either way, so that CensorWordAdder can tell a refusal
  // from a success.
  function add(rule: CensorRule) {
    const added = addRuleSafe(preset.rules, rule, caught);
    if (added.ok) edit(() => added.rules);
    return added;
  }

  // The note about English words needs both conditions: the list with the built-in id is active
  // and the viewers' language is not English.
  return (
    <SectionCard
      title={t('Rules: {count}', { count: caught.length })}
      hint={t(
        "Word matches are case-insensitive. With 'block similar versions' on (default), each rule also catches leetspeak (a$$ ≈ ass), spaces inside (b a d ≈ bad), and trailing letters (bad ≈ badness): so people can't bypass with simple substitutions. Turn it off per rule to require an exact word. Longer rules win first.",
      )}
    >
      {preset.id === CLEAN_PRESET.id && viewersLanguage() !== 'en' && (
        <MutedText>
          {t('The built-in words are English. Add the bad words of your viewers yourself.')}
        </MutedText>
      )}
      <CensorWordAdder replaces={replaces} rules={preset.rules} onAdd={add} />
      <RuleList rules={caught} replaces={replaces} edit={edit} />
      <p className="sd-hint censor-legend">
        <b>≈</b> {t('block-similar on')} · <b>=</b> {t('exact match only')}
      </p>
    </SectionCard>
  );
}

export default function CensorTab() {
  const { updateSetting } = useAppWindow();
  // One value feeds all the cards and the tester, so a sentence is tested with the same settings
  // that the cards show.
  const censor = useSetting('censor');
  // Stores a complete censor, which the cards build from the one they were drawn with.
  const change = (next: Censor) => updateSetting('censor', next);
  return (
    <>
      <SwitchesCard censor={censor} change={change} />
      <PresetCard censor={censor} change={change} />
      <RulesCard censor={censor} />
      <SectionCard title={t('Test it')} hint={t("Type a sentence and see how it'd be censored.")}>
        <CensorTester censor={censor} />
      </SectionCard>
      <ChatSource />
    </>
  );
}
