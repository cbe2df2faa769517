/*
 * Edits title, category and tags together and sends them to the chosen platforms. The edits live
 * in the state passed in from outside: inputs report changes through edit, and the buttons apply
 * them, undo them or store them as a preset. Parts that depend on the platforms' standing appear
 * only once blocks is there. What came of applying is shown at the bottom, one line for each
 * result.
 */
import { cut } from '#shared/settings/rules.ts';
import { sanitizeStreamInfoPresets } from '#shared/settings/streamInfo.ts';
import { useMoment } from '../../components/controls/copying.tsx';
import { Field, SectionCard, TagListInput, ToldLine, tellIfFull } from '../../components/controls/index.ts';
import { SwapLabel } from '../../components/motion/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { ApplyTo } from './ApplyTo.tsx';
import { CategoryMatch } from './CategoryMatch.tsx';
import { CategorySearch } from './CategorySearch.tsx';
import { PerPlatformTitles } from './PerPlatformTitles.tsx';
import { TITLE_PLATFORMS } from './standing.ts';
import { namesOf, type StreamInfoState } from './useStreamInfo.ts';

/** The category as each platform would set it. */
function Matches({ state }: { state: StreamInfoState }) {
  // Only targets whose fields include a category get a row; the others would have nothing to
  // match.
  const { info, standing, custom, ownOf, fieldsOf, pickCategory } = state;
  return (
    <ul className="sd-list">
      {standing.targets
        .filter(id => fieldsOf(id).category)
        .map(id => {
          // An own category counts only while the platform is switched to its own values.
          // Otherwise the empty text makes the row check the shared one.
          const ownValue = custom[id] ? ownOf(id).category : '';
          // With "Chess" shared and "Go" as the platform's own, "Go" is checked; with no own
          // value, "Chess" is.
          const name = (ownValue || info.category).trim();
          return (
            name && (
              <CategoryMatch
                key={id}
                platform={id}
                name={name}
                ownValue={ownValue}
                onPick={category => pickCategory(id, category)}
              />
            )
          );
        })}
    </ul>
  );
}

/**
 * Applying and saving a preset are separate: a preset can be saved while whyNot still blocks
 * applying.
 */
function Buttons({ state }: { state: StreamInfoState }) {
  const { info, standing, hasPlatform, whyNot, isApplying, told, apply, undo, ownOn } = state;
  const { updateNestedSetting } = useAppWindow();
  const { presets } = useSetting('streamInfo');
  // The label reads as saved for 2.5 seconds, then turns back.
  const [isSaved, showSaved] = useMoment(2500);
  const { title, category, tags } = info;
  // One filled field is enough for a preset. A title of spaces alone doesn't count.
  const hasAny = Boolean(title.trim() || category || tags?.length);
  // Empty without targets, in which case the button says just "Apply".
  const names = formatList(namesOf(standing.targets));

  function save() {
    // Has to come before the update: a full list ends the save here, so nothing is stored and the
    // label doesn't claim it was. The limit is the sanitizer's own, so both agree on how many fit.
    if (tellIfFull(presets, sanitizeStreamInfoPresets.most)) return;
    // Named after the category, else after the title cut to 40, else with a general word. A title
    // "Friday run" without a category gives a preset of that name. The id comes from the current
    // time, and the platforms' own values are saved along as overrides.
    const preset = {
      id: `p-${Date.now().toString(36)}`,
      name: category || cut(title, 40) || t('Preset'),
      title,
      category,
      tags,
      overrides: ownOn(TITLE_PLATFORMS),
    };
    // The setting is replaced as a whole, so the old presets have to be passed along; the new one
    // goes last.
    updateNestedSetting('streamInfo', 'presets', [...presets, preset]);
    showSaved();
  }

  // The main button is not disabled while applying, so its click handler itself ignores a second
  // press. The reason for not applying is spelled out beside the buttons only while there is no
  // message to show, though it stays in the tooltip.
  return (
    <div className="sd-line">
      <button
        type="button"
        className="ui-btn"
        disabled={Boolean(whyNot)}
        aria-busy={isApplying || undefined}
        title={whyNot || undefined}
        onClick={() => isApplying || apply()}
      >
        {names ? t('Apply to {names}', { names }) : t('Apply')}
      </button>
      <button
        type="button"
        className="ui-btn-secondary"
        disabled={!hasAny}
        title={
          hasAny
            ? t('Save the current title, category and tags as a one-click preset')
            : t('Type a title or pick a category first.')
        }
        onClick={save}
      >
        <SwapLabel active={isSaved ? 1 : 0} labels={[t('Save as preset'), t('Saved ✓')]} />
      </button>
      {hasPlatform && (
        <button
          type="button"
          className="ui-btn-ghost"
          title={t('Throw away your edits and load the title, category and tags your platforms show now')}
          onClick={undo}
        >
          {t('Undo edits')}
        </button>
      )}
      <ToldLine told={told} />
      {!told && whyNot && <span className="sd-hint">{whyNot}</span>}
    </div>
  );
}

/** Title, category and tags, for every platform at once. */
export function EditorCard({ state }: { state: StreamInfoState }) {
  const { info, blocks, standing, custom, edit, results } = state;
  const { targets } = standing;
  // With a single target the shared title already does the job, so own titles need two or more.
  const hasOwnTitles = Boolean(blocks) && targets.length >= 2;
  return (
    <SectionCard
      title={t('Title, category and tags')}
      hint={t('Set it once and push it to every platform you stream on. Works live or offline.')}
    >
      <Field
        label={t('Title')}
        hintInline={
          hasOwnTitles &&
          targets.some(id => custom[id]) &&
          t('For the platforms without their own title below.')
        }
      >
        <input
          className="ui-input"
          maxLength={140}
          placeholder={t('Stream title')}
          value={info.title}
          onChange={({ target }) => edit({ title: target.value })}
        />
      </Field>
      <Field label={t('Category')}>
        <CategorySearch value={info.category} onChange={category => edit({ category })} />
        {blocks && info.category.trim() && <Matches state={state} />}
      </Field>
      <TagListInput
        label={t('Tags')}
        hint={t(
          'Up to 10, 25 letters each. Twitch leaves out spaces and symbols, so Hype Train! becomes HypeTrain.',
        )}
        value={info.tags}
        onChange={tags => edit({ tags })}
        isParted
        maxItems={10}
        maxLength={25}
        placeholder={t('Add a tag')}
        emptyText={t('No tags.')}
      />
      {blocks && <ApplyTo state={state} />}
      {hasOwnTitles && (
        <Field
          label={t('Per platform')}
          hintInline={t('One title goes to all of them unless you give a platform its own.')}
        >
          <PerPlatformTitles state={state} />
        </Field>
      )}
      <Buttons state={state} />
      {results.map(({ name, ok, text }) => (
        <ToldLine key={name} told={{ ok, text: t('{name}: {problem}', { name, problem: text }) }} />
      ))}
    </SectionCard>
  );
}
