/*
 * Leads through writing a post in three steps and saves it as a draft or to the queue. The post
 * and the current step live in the writing, outside this component, and are changed through
 * changePost and changeWriting; local state covers only a save under way. What a step lacks is
 * worked out again on each render, shown in the footer, and blocks the Next or queue button.
 * Drafts need no more than a title.
 */
import './composer.css';
import { Check, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import type { ScheduledPost, SchedulerData } from '#shared/contract/videoScheduler.ts';
import { focusOn, IconButton } from '../../../components/controls/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { useAppInfo } from '../../../services/appInfo.ts';
import { enabledOn } from '../posts.ts';
import { ContentStep } from './ContentStep.tsx';
import { PlatformsStep } from './PlatformsStep.tsx';
import { ScheduleStep } from './ScheduleStep.tsx';
import { useUpload } from './useUpload.ts';
import { changePost, changeWriting, closeComposer, type Writing } from './writing.ts';

const STEPS = [msg('Content'), msg('Platforms'), msg('Schedule')] as const;
/**
 * Index of the schedule step, 2 with the three names above. The step numbers in lackOf follow the
 * same order, so a new or moved step has to be changed there too.
 */
const LAST = STEPS.length - 1;

interface PostComposerProps {
  /**
   * Holds the post together with the step, so the parent decides where the composer opens.
   */
  writing: Writing;
  data: SchedulerData;
  /** Closes the composer when it worked. */
  onSave: (writing: Writing, target: 'queue' | 'draft') => Promise<unknown>;
}

/** What the step still lacks; "" when it is complete. */
function lackOf(step: number, post: ScheduledPost) {
  // A title of spaces alone counts as missing, here and in save.
  const isUntitled = post.title.trim() === '';
  const isNowhere = enabledOn(post).length === 0;
  if (step === 0) return isUntitled ? t('Add a post title to continue') : '';
  if (step === 1) return isNowhere ? t('Turn on at least one platform to continue') : '';
  // The last step repeats the title and platform checks, so queueing doesn't depend on how the
  // step was reached. The first thing missing is the one reported.
  if (isUntitled) return t('Add a post title to queue this post');
  if (isNowhere) return t('Turn on at least one platform to queue this post');
  if (post.scheduleType === 'specific' && post.scheduledAt === null) {
    return t('Pick a date and time to queue this post');
  }
  // One enabled platform with a chosen slot is enough. A slot left on a platform that has since
  // been turned off doesn't count: with only YouTube on and a slot only for TikTok, the post still
  // lacks a time.
  const hasHour = enabledOn(post).some(id => post.selectedSlots[id]);
  return post.scheduleType === 'best' && !hasHour ? t('Pick one of the best times to queue this post') : '';
}

export function PostComposer({ writing, data, onSave }: PostComposerProps) {
  const { post, step } = writing;
  const setStep = (next: number) => changeWriting(() => ({ step: next }));
  const [saving, setSaving] = useState<'queue' | 'draft' | null>(null);
  // Held here and not in the content step, which is unmounted on moving on. The upload's state is
  // thus still at hand in the last step, where it holds back queueing.
  const upload = useUpload(writing);
  const { packaged } = useAppInfo();

  // Installed copies have no advice. Nothing changes before the app has said which it is.
  const isAdviceLost = packaged && post.scheduleType === 'best';
  // The schedule step doesn't offer "best" without advice, so a post that still has it is moved to
  // a specific time. It then needs a date before it can be queued, if it has none yet.
  useEffect(() => {
    if (isAdviceLost) changePost({ scheduleType: 'specific' });
  }, [isAdviceLost]);

  // Each step begins at its top, however far down the last one was left.
  const head = useRef<HTMLElement>(null);
  const fields = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each step.
  useEffect(() => {
    // Scrolling comes after the focus, since focusing an element can make the browser scroll as
    // well. This also runs when the composer first opens.
    focusOn(fields.current);
    head.current?.scrollIntoView({ block: 'center' });
  }, [step]);

  async function save(target: 'queue' | 'draft') {
    // Guards against a second save while one is running, and against an untitled post, whichever
    // button was used.
    if (saving || !post.title.trim()) return;
    // Remembers which target is being saved, so that only its button reads "Saving…" while both
    // are disabled.
    setSaving(target);
    await onSave(writing, target);
    // Frees the buttons again for the case that the composer is still open after onSave.
    setSaving(null);
  }
  // A draft gets its video later; what is queued may go out at any moment.
  const isUploading = upload.upload.state === 'uploading';
  // Missing fields are named before the upload. As only this text blocks the queue button, an
  // upload under way leaves "Save draft" usable.
  const lack = lackOf(step, post) || (step === LAST && isUploading ? t('Your video is still uploading') : '');
  const isUntitled = post.title.trim() === '';
  const queueLabel = post.scheduleType === 'now' ? t('Queue to publish now') : t('Add to queue');

  return (
    <div className="sd-stack scheduler-composer">
      <header ref={head} className="scheduler-composer-head">
        <IconButton icon={X} title={t('Close')} ariaLabel={t('Close composer')} onClick={closeComposer} />
        <h2 className="ui-section-title">{post.id ? t('Edit post') : t('New post')}</h2>
        <ol className="scheduler-steps">
          {STEPS.map((name, index) => (
            <li key={name}>
              <button
                type="button"
                aria-current={index === step ? 'step' : undefined}
                disabled={index > step}
                onClick={() => setStep(index)}
              >
                <span>{index < step ? <Check size={12} aria-hidden="true" /> : index + 1}</span>
                {t(name)}
              </button>
            </li>
          ))}
        </ol>
      </header>
      <div ref={fields} className="sd-stack">
        {step === 0 && <ContentStep post={post} onChange={changePost} upload={upload} />}
        {step === 1 && <PlatformsStep post={post} onChange={changePost} data={data} />}
        {step === LAST && <ScheduleStep post={post} onChange={changePost} settings={data.settings} />}
      </div>
      <footer className="scheduler-composer-foot">
        {step > 0 && (
          <button
            key={`back ${step}`}
            type="button"
            className="ui-btn-ghost"
            onClick={() => setStep(step - 1)}
          >
            {t('Back')}
          </button>
        )}
        <p className="sd-hint" role="status">
          {lack}
        </p>
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={isUntitled || saving !== null}
          title={isUntitled ? t('Add a post title to save a draft') : undefined}
          onClick={() => save('draft')}
        >
          {saving === 'draft' ? t('Saving…') : t('Save draft')}
        </button>
        {step < LAST ? (
          <button
            // A new one with each step: a double click moves one.
            key={step}
            type="button"
            className="ui-btn"
            disabled={lack !== ''}
            onClick={() => setStep(step + 1)}
          >
            {t('Next')}
          </button>
        ) : (
          <button
            key={step}
            type="button"
            className="ui-btn"
            disabled={lack !== '' || saving !== null}
            onClick={() => save('queue')}
          >
            {saving === 'queue' ? t('Saving…') : queueLabel}
          </button>
        )}
      </footer>
    </div>
  );
}
