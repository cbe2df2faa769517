/*
 * Draws one scheduled post as a list item, with its state, platforms, timing, publishing results
 * and the actions that fit its status. The card changes nothing itself: edit, delete and move are
 * handed to the callbacks in `PostActions`, and new data comes back through the `post` prop.
 * Wording about status, time and obstacles is worked out by helpers in `posts.ts`, so the card
 * only decides which of it to show.
 */
import { Clock, EllipsisVertical, Pencil, Sparkles, Video } from 'lucide-react';
import type { ScheduledPost, SchedulerData } from '#shared/contract/videoScheduler.ts';
import { ConfirmButton, IconButton, StatusPill } from '../../components/controls/index.ts';
import { PopButton } from '../../components/layers/index.ts';
import { t } from '../../i18n/index.ts';
import { isKnown, Mark, PLATFORM_NAMES } from './platforms.tsx';
import { enabledOn, obstacleOf, postStatusBadge, timingOf } from './posts.ts';

export interface PostActions {
  onEdit: (post: ScheduledPost) => void;
  onDelete: (post: ScheduledPost) => void;
  /**
   * The target is named by list, 'queue' or 'draft', whereas a post in the queue has the status
   * 'scheduled'.
   */
  onMove: (post: ScheduledPost, target: 'queue' | 'draft') => void;
}

function Timing({ post }: { post: ScheduledPost }) {
  const { text, isBest, isPending } = timingOf(post);
  // An empty text means there is no timing to tell, and the whole line is left out, icons
  // included.
  if (!text) return null;
  return (
    <p className="sd-hint scheduler-timing" data-pending={isPending}>
      <Clock size={12} aria-hidden="true" />
      {isBest && <Sparkles size={12} aria-hidden="true" />}
      {text}
    </p>
  );
}

/** What the platforms made of it. */
function Results({ publishResults }: ScheduledPost) {
  // Results under an id that isn't a known platform are dropped, as there is no name to print for
  // them. A result that isn't ok shows its own error, or "Failed" when it has none or is missing.
  const known = Object.entries(publishResults).filter(([id]) => isKnown(id));
  return known.map(([id, result]) => (
    <p key={id} className="scheduler-result" data-ok={result?.ok === true}>
      {isKnown(id) && PLATFORM_NAMES[id]}: {result?.ok ? t('Published') : result?.error || t('Failed')}
    </p>
  ));
}

/**
 * The menu behind the three dots. Deleting takes a second click through `ConfirmButton`, while
 * moving happens at once.
 */
function More({ post, onDelete, onMove }: Omit<PostActions, 'onEdit'> & { post: ScheduledPost }) {
  const moves = {
    draft: { target: 'queue', label: t('Move to queue') },
    scheduled: { target: 'draft', label: t('Move to drafts') },
  } as const;
  // Drafts can go to the queue and scheduled posts back to the drafts. For any other status there
  // is no move, and the menu holds just Delete.
  const move = post.status === 'draft' || post.status === 'scheduled' ? moves[post.status] : null;
  return (
    <PopButton
      label={t('More actions')}
      title={t('More')}
      aria-label={t('More actions')}
      className="ui-btn-icon"
      align="end"
      panelClass="scheduler-menu"
      face={<EllipsisVertical size={14} aria-hidden="true" />}
    >
      {close => (
        <div className="sd-list">
          {move && (
            <button
              type="button"
              className="ui-btn-ghost"
              onClick={() => {
                // The menu closes before the post is handed on, since the page then reloads its
                // lists and this card may disappear from the one on show.
                close();
                onMove(post, move.target);
              }}
            >
              {move.label}
            </button>
          )}
          <ConfirmButton
            confirmContent={t('Click again to delete')}
            confirmClassName="ui-btn-danger"
            confirmTitle={t('Click again to delete')}
            onConfirm={() => {
              close();
              onDelete(post);
            }}
          >
            {t('Delete')}
          </ConfirmButton>
        </div>
      )}
    </PopButton>
  );
}

/**
 * The connections are needed beside the post because what stands in the way of publishing depends
 * on both.
 */
interface PostCardProps extends PostActions, Pick<SchedulerData, 'connections'> {
  post: ScheduledPost;
}

/**
 * `onEdit` is taken out here for the pencil button, so `actions` holds what `More` expects. The
 * `data-post` attribute on the list item is how the page finds this card again to focus it after
 * the composer closes; keep the two in step.
 */
export function PostCard({ post, connections, onEdit, ...actions }: PostCardProps) {
  const [label, tone] = postStatusBadge(post.status);
  // An empty thumbnail counts as none, so the YouTube one is tried next and then the video icon.
  const picture = post.thumbnail || post.platforms.youtube?.thumbnail;
  const title = post.title || t('(Untitled)');
  const platforms = enabledOn(post);
  // Obstacles are worked out for scheduled posts alone. The green pill below needs the opposite:
  // scheduled, with a time set, and an empty obstacle, so the two never show together.
  const obstacle = post.status === 'scheduled' ? obstacleOf(post, connections) : '';
  return (
    <li className="ui-card scheduler-post" aria-label={title} data-post={post.id}>
      <div className="scheduler-frame">
        {picture ? <img src={picture} alt="" /> : <Video size={20} aria-hidden="true" />}
      </div>
      <div className="scheduler-post-text">
        <h3 className="sd-line">
          <b title={title}>{title}</b>
          <StatusPill tone={tone}>{t(label)}</StatusPill>
        </h3>
        <div className="sd-line">
          {platforms.length > 0 ? (
            platforms.map(id => <Mark key={id} platform={id} isAlone />)
          ) : (
            <span className="sd-hint">{t('No platforms selected')}</span>
          )}
        </div>
        <Timing post={post} />
        {obstacle && <StatusPill tone="warning">{obstacle}</StatusPill>}
        {post.status === 'scheduled' && post.scheduledAt !== null && !obstacle && (
          <StatusPill tone="success">{t('Your publishing service sends it out by itself')}</StatusPill>
        )}
        <Results {...post} />
      </div>
      <div className="scheduler-post-actions">
        {post.status !== 'published' && (
          <IconButton
            icon={Pencil}
            title={t('Edit')}
            ariaLabel={t('Edit post')}
            onClick={() => onEdit(post)}
          />
        )}
        <More post={post} {...actions} />
      </div>
    </li>
  );
}
