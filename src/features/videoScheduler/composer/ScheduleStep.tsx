/*
 * Picks when a post goes out: at a recommended time, at a given date, or at once. ScheduleStep
 * stores the way in the post and shows the controls that belong to it. For recommendations,
 * BestTime asks the server, puts the answer into the post as bestTimeResult and lets the user
 * choose one slot per platform from it. Since the results live in the post, they outlast this step
 * being closed.
 */
import { useState } from 'react';
import type { SchedulerSettings } from '#shared/contract/videoScheduler.ts';
import { DateTimePicker, Field, Notice, SectionCard } from '../../../components/controls/index.ts';
import { isSourceRun } from '../../../experimental.ts';
import { msg, t } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useAppInfo } from '../../../services/appInfo.ts';
import { isKnown, Mark, PLATFORM_NAMES } from '../platforms.tsx';
import { enabledOn, slotText } from '../posts.ts';
import { BestTimeView } from './BestTimeView.tsx';
import type { StepProps } from './ContentStep.tsx';

/**
 * The values are those stored as scheduleType; "as const" keeps them as literal types so they fit
 * that field. The texts are passed through t only when drawn.
 */
const WAYS = [
  {
    value: 'best',
    label: msg('Best time (AI picks optimal slot)'),
    line: msg('Claude analyzes platform algorithms and your content to recommend the ideal time.'),
  },
  {
    value: 'specific',
    label: msg('Specific date & time'),
    line: msg('Choose exactly when to publish.'),
  },
  {
    value: 'now',
    label: msg('Post now'),
    line: msg('Publish immediately to all enabled platforms.'),
  },
] as const;

/** What dates and times are picked and shown in, whatever the settings say. */
const ownZone = () => Intl.DateTimeFormat().resolvedOptions().timeZone;

function BestTime({ post, onChange, settings }: StepProps & { settings: SchedulerSettings }) {
  const [isAsking, setAsking] = useState(false);
  const [error, setError] = useState('');
  const platforms = enabledOn(post);
  // An empty timezone setting falls back to New York time, not to the zone of this computer.
  const zone = settings.timezone || 'America/New_York';
  // Decides whether to say which zone the slots are in. With Europe/Paris in the settings and a
  // computer on Asia/Tokyo, the hint appears once there is a result.
  const isElsewhere = zone !== ownZone();

  // Sends the post's general fields and the enabled platforms. forceRefresh is false for the main
  // button and true for the refresh in BestTimeView. An error from an earlier try is cleared
  // first.
  async function analyze(forceRefresh: boolean) {
    setAsking(true);
    setError('');
    const { title, description, contentCategory, contentType } = post;
    // The "!" relies on enabledOn giving only platforms that have an entry in the post.
    const chosen = platforms.map(id => ({ platform: id, ...post.platforms[id]! }));
    try {
      // Tags are merged over the platforms without duplicates: ['a', 'b'] and ['b', 'c'] give
      // ['a', 'b', 'c'], and a platform without tags adds none. The second map picks the fields to
      // send, so captions, tweet texts and thumbnails stay out of the request.
      const { result } = await apiRequest('POST /api/video-scheduler/best-time', {
        body: {
          title,
          description,
          contentCategory,
          contentType,
          forceRefresh,
          tags: [...new Set(chosen.flatMap(({ tags = [] }) => tags))],
          timezone: zone,
          platforms: chosen.map(({ platform, enabled, tags, visibility, mediaType, privacy }) => ({
            platform,
            enabled,
            tags,
            visibility,
            mediaType,
            privacy,
          })),
        },
      });
      // Leaves cached and scoredSlots out of what is stored in the post; the rest of the answer is
      // kept.
      const { cached: _, scoredSlots: __, ...advice } = result;
      onChange({ bestTimeResult: advice });
    } catch (failure) {
      // Only the message is set, so an earlier result stays in the post when a new request fails.
      setError((failure as Error).message);
    }
    // Reached after success and failure alike, as the catch above doesn't throw again.
    setAsking(false);
  }
  // Object.entries gives plain string ids, so isKnown narrows them for Mark and PLATFORM_NAMES.
  // Platforms whose slot is empty, for example after being deselected, are dropped.
  const timed = Object.entries(post.selectedSlots).flatMap(([id, slot]) =>
    slot && isKnown(id) ? [{ id, slot }] : [],
  );

  return (
    <SectionCard>
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn"
          disabled={isAsking || platforms.length === 0}
          onClick={() => analyze(false)}
        >
          {isAsking ? t('Analyzing…') : t('Analyze best times')}
        </button>
        {post.bestTimeResult && !isAsking && (
          <span className="sd-hint">{t('Analysis ready: select a slot below')}</span>
        )}
      </div>
      {post.bestTimeResult && isElsewhere && (
        <p className="sd-hint">
          {t("Times are shown for {zone}, the timezone chosen on this page's Settings tab.", { zone })}
        </p>
      )}
      {error && <Notice tone="danger">{error}</Notice>}
      {platforms.length === 0 && (
        <Notice tone="warning">
          {t('Enable at least one platform in the Platforms step to get AI recommendations.')}
        </Notice>
      )}
      <BestTimeView
        post={post}
        isLoading={isAsking}
        onRefresh={() => analyze(true)}
        onSelectSlot={(id, slot) => onChange({ selectedSlots: { ...post.selectedSlots, [id]: slot } })}
      />
      {post.bestTimeResult && timed.length > 0 && (
        <div className="scheduler-times">
          <h3 className="ui-label">{t('Selected posting times')}</h3>
          {timed.map(({ id, slot }) => (
            <p key={id} className="sd-line">
              <Mark platform={id} size={18} />
              {PLATFORM_NAMES[id]}
              <b>{slotText(slot)}</b>
            </p>
          ))}
        </div>
      )}
    </SectionCard>
  );
}

export function ScheduleStep({ post, onChange, settings }: StepProps & { settings: SchedulerSettings }) {
  // Checked twice below: to leave "best" out of the choices, and to keep BestTime hidden for a
  // post that still has that type.
  const hasAi = isSourceRun(useAppInfo());
  return (
    <div className="sd-stack">
      <SectionCard title={t('When to post')}>
        <div className="scheduler-ways">
          {WAYS.filter(({ value }) => value !== 'best' || hasAi).map(({ value, label, line }) => (
            <button
              key={value}
              type="button"
              aria-pressed={post.scheduleType === value}
              onClick={() => onChange({ scheduleType: value })}
            >
              <b>{t(label)}</b>
              <span className="sd-hint">{t(line)}</span>
            </button>
          ))}
        </div>
        {post.scheduleType === 'specific' && (
          <Field
            label={t('Date & time')}
            hintInline={t("In this PC's timezone, {zone}.", { zone: ownZone() })}
          >
            <DateTimePicker value={post.scheduledAt} onChange={scheduledAt => onChange({ scheduledAt })} />
          </Field>
        )}
      </SectionCard>
      {post.scheduleType === 'best' && hasAi && (
        <BestTime post={post} onChange={onChange} settings={settings} />
      )}
    </div>
  );
}
