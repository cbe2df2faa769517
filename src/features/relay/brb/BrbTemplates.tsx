/*
 * Lets the streamer pick a look, change its words and colour, and have a clip made from it.
 * useMaker holds the choice and the job; the large preview, the fields and the cards read from it
 * and report back through change. The clip size follows the OBS output and sets the shape of all
 * previews. The footer compares the maker's key with the clip in use to tell whether there is
 * something new to make.
 */
import './brb.css';
import { Check } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import type { BrbStatus } from '#shared/contract/brbClips.ts';
import { verbatim } from '#shared/msg.ts';
import { ColorPicker, Field } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { ProgressBar } from '../ProgressBar.tsx';
import { isInUse } from '../protection/clipInUse.ts';
import type { ClipInUse } from '../protection/useClipInUse.ts';
import { BRB_TEMPLATES, type BrbTemplate } from './looks/index.ts';
import { type BrbChoices, linesOf } from './options.ts';
import { BrbTemplatePreview } from './Preview.tsx';
import { brbClipSize, canMakeVideos, noVideosText } from './render.ts';
import { useMaker } from './useMaker.ts';

/**
 * Width of a card's picture in canvas pixels. The height follows from the aspect: 16:9 gives 288
 * by 162.
 */
const CARD_WIDTH = 288;

interface CardProps {
  template: BrbTemplate;
  choices: BrbChoices;
  /**
   * Width divided by height, so an upright clip has less than 1.
   */
  aspect: number;
  selected: boolean;
  onPick: () => void;
}

/**
 * The whole card is one button, with aria-pressed telling which look is chosen.
 */
function BrbTemplateCard({ template, choices, aspect, selected, onPick }: CardProps) {
  // True under the pointer or with the keyboard focus. Together with selected it decides whether
  // the card moves; the others show a still picture, which spares drawing every card on each
  // frame.
  const [isLooked, setLooked] = useState(false);
  return (
    <button
      type="button"
      className="brb-look"
      aria-pressed={selected}
      onClick={onPick}
      onPointerEnter={() => setLooked(true)}
      onPointerLeave={() => setLooked(false)}
      onFocus={() => setLooked(true)}
      onBlur={() => setLooked(false)}
    >
      <BrbTemplatePreview
        template={template}
        choices={choices}
        width={CARD_WIDTH}
        height={Math.round(CARD_WIDTH / aspect)}
        live={selected || isLooked}
      />
      <b>{t(template.name)}</b>
      <small>{t(template.blurb)}</small>
    </button>
  );
}

type Maker = ReturnType<typeof useMaker>;

/**
 * Keeps no state of its own: each keystroke goes to change, and the new value comes back through
 * the maker.
 */
function Fields({ maker: { choice, template, change } }: { maker: Maker }) {
  // Called as a function on purpose of keeping the focus: as a component defined in here it would
  // be a new type on each render, and React would replace the input while someone types.
  const box = (value: string, maxLength: number, onChange: (text: string) => void, placeholder?: string) => (
    <input
      className="ui-input"
      maxLength={maxLength}
      placeholder={placeholder}
      value={value}
      onChange={({ target }) => onChange(target.value)}
    />
  );
  // A null accent means the template's own colour. "Reset" goes back to null, and is offered only
  // while a colour of one's own is set.
  const accent = choice.accent ?? template.accent;
  // The boxes show what linesOf gives for this template and choice, while edits are written to the
  // choice itself.
  const { title, subtitle } = linesOf(template, choice);
  return (
    <div className="brb-fields">
      <Field label={t('Title')}>{box(title, 40, text => change({ title: text }))}</Field>
      <Field label={t('Second line')}>{box(subtitle, 60, text => change({ subtitle: text }))}</Field>
      <Field label={t('Your name or handle')} hintInline={t('Optional. Shown small, like @yourname.')}>
        {box(choice.handle, 40, handle => change({ handle }), verbatim('@yourname'))}
      </Field>
      <Field label={t('Color')}>
        <span className="sd-line">
          <ColorPicker
            value={accent}
            title={t("Pick the template's color")}
            onChange={color => change({ accent: color })}
          />
          <code translate="no">{accent}</code>
          {choice.accent && (
            <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={() => change({ accent: null })}>
              {t('Reset')}
            </button>
          )}
        </span>
      </Field>
    </div>
  );
}

/**
 * The order decides what is told: a running job first, then a failed one, then that the clip is in
 * use. A failure therefore shows even if the chosen look is the current screen.
 */
function stateLine({ job }: Maker, isCurrent: boolean): ReactNode {
  if (job?.state === 'making') {
    // Progress runs from 0 to 1: 0.42 reads as 42%, while the bar takes the fraction as it is.
    const pct = Math.round(job.progress * 100);
    return (
      <div className="brb-making" role="status">
        {t('Making your clip… {percent}%', { percent: pct })}
        <ProgressBar value={job.progress} label={t('Making your clip')} />
      </div>
    );
  }
  if (job?.state === 'failed') {
    return (
      <p className="relay-tone" data-tone="danger" role="alert">
        {job.error}
      </p>
    );
  }
  if (isCurrent) {
    return (
      <p className="relay-tone relay-busy" data-tone="success">
        <Check size={14} aria-hidden="true" />
        {t('This is your BRB screen now. Change anything above to make a new one.')}
      </p>
    );
  }
  // With nothing running, failed or in use, this says what the button will do, or why no video can
  // be made here.
  return (
    <p className="sd-hint">
      {canMakeVideos()
        ? t('It replaces your current BRB screen. You can switch back to your own clip any time.')
        : noVideosText()}
    </p>
  );
}

interface BrbTemplatesProps {
  inUse: ClipInUse;
  brb: BrbStatus;
  /** Why no clip can be made now, or "". */
  blocked: string;
}

/** Makes an animated BRB screen out of a few words and a colour. */
export default function BrbTemplates({ inUse, brb, blocked }: BrbTemplatesProps) {
  // The previews and the clip share this size, so what is seen has the proportions of what is
  // made.
  const size = brbClipSize(brb.obsOutput);
  const maker = useMaker(inUse.use, size);
  const { choice, template, key, job, change, make, stop } = maker;
  const aspect = size.width / size.height;
  // Makes the shorter side about 640, with the width held to 960. 16:9 would be 1138 wide and
  // becomes 960 by 540, 4:3 gives 853 by 640, and 9:16 gives 640 by 1138.
  const width = Math.round(Math.min(960, 640 * Math.max(1, aspect)));
  const isCurrent = isInUse(key, inUse.origin, brb);
  // The cards get these three without the accent, so a colour picked for one look isn't handed to
  // the others. Picking a card sets the accent to null for the same reason.
  const { title, subtitle, handle } = choice;
  // "Stop" takes the place of the make button during a job, and neither shows when the choice is
  // already in use. A title of spaces alone disables making, but one that was never set doesn't:
  // title is then undefined, and the comparison with an empty string is false.
  return (
    <section className="brb-maker" aria-label={t('BRB screen templates')}>
      <div className="brb-columns">
        <div className="sd-stack">
          <BrbTemplatePreview
            live
            template={template}
            choices={choice}
            width={width}
            height={Math.round(width / aspect)}
          />
          <Fields maker={maker} />
        </div>
        <div className="sd-list">
          <span className="ui-label">{t('Style')}</span>
          <div className="brb-looks">
            {BRB_TEMPLATES.map(one => (
              <BrbTemplateCard
                key={one.id}
                template={one}
                choices={{ title, subtitle, handle }}
                aspect={aspect}
                selected={one === template}
                onPick={() => change({ template: one.id, accent: null })}
              />
            ))}
          </div>
        </div>
      </div>
      <footer>
        {stateLine(maker, isCurrent)}
        {job?.state === 'making' ? (
          <button type="button" className="ui-btn-secondary" onClick={stop}>
            {t('Stop')}
          </button>
        ) : (
          !isCurrent && (
            <button
              type="button"
              className="ui-btn"
              disabled={blocked !== '' || !canMakeVideos() || title?.trim() === ''}
              title={blocked || undefined}
              onClick={make}
            >
              {t('Use this BRB screen')}
            </button>
          )
        )}
      </footer>
    </section>
  );
}
