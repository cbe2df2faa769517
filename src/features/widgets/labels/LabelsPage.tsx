/*
 * The settings page for labels: switches and words for the built-in ones, the look they share, the
 * streamer's own lines, and the addresses to copy into OBS. Everything edited here is part of one
 * settings section, read through `useSection` and written back through its `change`. That merges
 * top-level fields only, so each handler rebuilds the nested object it touches before sending it.
 */
import '../page/items.css';
import './labelsPage.css';
import { useState } from 'react';
import { LABEL_KINDS, type LabelKey } from '#shared/labels.ts';
import { DEFAULTS } from '#shared/settings/index.ts';
import {
  CollapsibleCard,
  Field,
  howManyOn,
  SectionCard,
  SegmentedControl,
  SelectMenu,
} from '../../../components/controls/index.ts';
import { CopyUrlRow, LookEditor, lookFields, SourceCard } from '../../../components/look/index.ts';
import { t } from '../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../services/address.ts';
import { useSection } from '../page/useSection.ts';
import { useStreamStart } from '../page/useStreamStart.ts';
import { CustomLabels } from './CustomLabels.tsx';
import { LabelRow } from './LabelRow.tsx';

/** Those that are on in a new copy, and the others. */
const USUAL = LABEL_KINDS.filter(({ key }) => DEFAULTS.settings.labels.show[key]);
/**
 * The complement of `USUAL`, so a kind stands in exactly one of the two lists, and a newly added
 * kind lands in one of them without any change here.
 */
const MORE = LABEL_KINDS.filter(kind => !USUAL.includes(kind));

/**
 * Already has its `?`, which is why the single label is appended with `&label=`. The overlay reads
 * that parameter and then shows this label even if it is switched off.
 */
const ADDRESS = '/?view=labels';

/** All of them in one source, or each in its own. */
function Sources() {
  // Picks which address is offered for copying. It is kept in this component alone and changes no
  // setting.
  const [only, setOnly] = useState<LabelKey>('latestFollow');
  return (
    <SourceCard
      address={ADDRESS}
      hint={t('Every switched-on label that has a value, stacked. The preview shows sample values.')}
    >
      <ul className="source-list">
        <CopyUrlRow
          label={t('Single label')}
          url={`${PC_ORIGIN}${ADDRESS}&label=${only}`}
          tip={t(
            'One label per source. Pick the label, then Copy. Add one source per label you want on its own.',
          )}
        />
        <li className="label-choice">
          <SelectMenu
            size="md"
            ariaLabel={t('Which label')}
            value={only}
            onChange={setOnly}
            options={LABEL_KINDS.map(({ key, name }) => ({ value: key, label: t(name) }))}
          />
        </li>
      </ul>
    </SourceCard>
  );
}

/** Latest supporters and counters as text on stream, and how it looks. */
export default function LabelsPage() {
  const { section, change } = useSection('labels');
  const streamStart = useStreamStart();
  const { overlay: look, templates, show } = section;
  // `change` replaces `overlay` as a whole, so the other fields of the look have to come along.
  // With `{ animation: 'fade' }`, size, color and shadow stay as they were. A reset passes all
  // default look fields through here too, leaving words, switches and own lines untouched.
  const edit = (fields: Partial<typeof look>) => change({ overlay: { ...look, ...fields } });
  // The slider and the toggle write through the same `edit` as the other controls of the look.
  const { slider, toggle } = lookFields(look, edit);
  // Shared by both cards. Templates and switches are maps by label key, so each handler copies its
  // map and sets one key; sending just that key would drop the entries of all other labels.
  const rows = (kinds: readonly (typeof LABEL_KINDS)[number][]) => (
    <ul className="sd-stack">
      {kinds.map(kind => (
        <LabelRow
          key={kind.key}
          kind={kind}
          template={templates[kind.key]}
          isShown={show[kind.key]}
          onTemplate={text => change({ templates: { ...templates, [kind.key]: text } })}
          onShown={on => change({ show: { ...show, [kind.key]: on } })}
        />
      ))}
    </ul>
  );
  // `USUAL` and `MORE` are split by the defaults and not by the current switches, so a row doesn't
  // jump between cards when it is toggled. The count in the summary does follow the current
  // switches.
  return (
    <>
      <SectionCard
        title={t('Stream labels')}
        hint={`${t(
          'Latest follower, sub, cheer and more as on-screen text, like the classic Streamlabs labels. No text files needed.',
        )} ${t('Labels that say "this stream" start over with each stream.')} ${streamStart}`}
        hintInline={t(
          'Switched-on labels stack in the All labels source. In the text, {value} becomes the name or amount.',
        )}
      >
        {rows(USUAL)}
      </SectionCard>
      <CollapsibleCard
        id="labelsMore"
        title={t('More labels')}
        summary={howManyOn(MORE.filter(({ key }) => show[key]).length, MORE.length)}
      >
        {rows(MORE)}
      </CollapsibleCard>
      <LookEditor
        id="labelsLook"
        look={look}
        onChange={edit}
        colors={[{ key: 'textColor', label: t('Text color') }]}
        onReset={() => edit(DEFAULTS.settings.labels.overlay)}
      >
        {slider('fontSize', t('Text size'), 10, 72)}
        {toggle('shadow', t('Text shadow'), t('Keeps the words readable over bright gameplay.'))}
        <Field
          label={t('Change animation')}
          hint={t('How a label animates when a new follower, sub or cheer replaces it.')}
        >
          <SegmentedControl
            value={look.animation}
            onChange={animation => edit({ animation })}
            options={[
              { value: 'slide', label: t('Slide') },
              { value: 'fade', label: t('Fade') },
              { value: 'flip', label: t('Flip') },
              { value: 'none', label: t('None') },
            ]}
          />
        </Field>
      </LookEditor>
      <CustomLabels labels={section.custom} onChange={custom => change({ custom })} />
      <Sources />
    </>
  );
}
