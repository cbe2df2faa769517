/*
 * Loads the scheduler's data and shows it in tabs, with the composer taking the place of the lists
 * while a post is being written. The server's answer is the one source for the lists: saving,
 * deleting and moving each send a request and then call `ask` to load everything again, with no
 * local patching. The open post lives outside the page in `composer/writing.ts`, so a slow save
 * must check whether it is still the open one before closing anything. Load, delete and move
 * failures go to a notice, save failures to a toast.
 */
import './scheduler.css';
import { CalendarClock, FilePen, History, type LucideIcon, Plus, X } from 'lucide-react';
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import type { PostStatus, ScheduledPost, SchedulerData } from '#shared/contract/videoScheduler.ts';
import {
  focusOn,
  IconButton,
  Notice,
  NoticeButton,
  SegmentedControl,
  StatusPill,
} from '../../components/controls/index.ts';
import { toast } from '../../components/layers/index.ts';
import { Sample } from '../../components/page/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useLive } from '../../live/index.tsx';
import { apiRequest, isUnreached } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { PostComposer } from './composer/PostComposer.tsx';
import {
  changePost,
  closeComposer,
  isStillOpen,
  noteSaved,
  openComposer,
  useWriting,
  type Writing,
} from './composer/writing.ts';
import { type PostActions, PostCard } from './PostCard.tsx';
import { Mark, PLATFORM_LIST } from './platforms.tsx';
import { SAMPLE_CONNECTIONS, samplePosts } from './samplePosts.ts';
import { SettingsTab } from './settings/SettingsTab.tsx';
import { TagsTab } from './TagsTab.tsx';

type Tab = 'queue' | 'drafts' | 'history' | 'tags' | 'settings';

/**
 * The keys serve three purposes: they are tab names, they tell whether a tab is a list at all
 * (`tab in LISTS`), and they pick the posts from `data`. A new key must therefore exist in both
 * `Tab` and `SchedulerData`. `status` is the posts' own word for the list, such as 'draft' for
 * `drafts`, and selects the samples.
 */
const LISTS = {
  queue: {
    icon: CalendarClock,
    title: msg('No posts in the queue'),
    line: msg('Scheduled posts wait here until they publish.'),
    status: 'scheduled',
  },
  drafts: {
    icon: FilePen,
    title: msg('No drafts'),
    line: msg('Posts you save as a draft land here.'),
    status: 'draft',
  },
  history: {
    icon: History,
    title: msg('Nothing published yet'),
    line: msg('Published posts are listed here.'),
    status: 'published',
  },
} as const satisfies Partial<
  Record<Tab, { icon: LucideIcon; title: string; line: string; status: PostStatus }>
>;

/**
 * Stands in when there is no answer, as after a failed first load, so the tabs can render without
 * checking each field.
 */
const EMPTY: SchedulerData = {
  queue: [],
  drafts: [],
  history: [],
  savedTags: {},
  connections: {},
  settings: { timezone: '', contentCategory: '', defaultAutoSchedule: true, claudeApiKey: '' },
};

/**
 * Shows the posts of one list, or an explanation with sample posts when it is empty.
 */
function PostList({
  list,
  posts,
  ...shared
}: Omit<ComponentProps<typeof PostCard>, 'post'> & { list: keyof typeof LISTS; posts: ScheduledPost[] }) {
  const { icon: Icon, title, line, status } = LISTS[list];
  if (posts.length > 0) {
    return (
      <ul className="sd-stack">
        {posts.map(post => (
          <PostCard key={post.id} post={post} {...shared} />
        ))}
      </ul>
    );
  }
  // The samples get `SAMPLE_CONNECTIONS` after the spread, which overrides the real connections;
  // their cards then don't depend on what the user has connected.
  return (
    <>
      <div className="ui-card sd-empty scheduler-empty">
        <Icon size={28} aria-hidden="true" />
        <h2 className="ui-section-title">{t(title)}</h2>
        <p className="sd-hint">{t(line)}</p>
      </div>
      <Sample>
        <ul className="sd-stack" translate="no">
          {samplePosts(status).map(post => (
            <PostCard key={post.id} post={post} {...shared} connections={SAMPLE_CONNECTIONS} />
          ))}
        </ul>
      </Sample>
    </>
  );
}

function Connected({ connections, onSetUp }: Pick<SchedulerData, 'connections'> & { onSetUp: () => void }) {
  // A platform that is missing from `connections` counts as not connected. The button below
  // disappears once every platform in the list is connected.
  const connected = PLATFORM_LIST.filter(({ id }) => connections[id]?.connected);
  return (
    <div className="sd-line">
      {connected.length === 0 && (
        <span className="sd-hint">{t('No platforms connected yet: posts have nowhere to go.')}</span>
      )}
      {connected.map(({ id, name }) => (
        <span key={id} className="scheduler-chip">
          <Mark platform={id} />
          {name}
          <StatusPill tone="success">{t('Connected')}</StatusPill>
        </span>
      ))}
      {connected.length < PLATFORM_LIST.length && (
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={onSetUp}>
          {connected.length === 0 ? t('Connect platforms') : t('Connect more')}
        </button>
      )}
    </div>
  );
}

/** Whoever leaves the composer goes on at the post that stood there, or where they opened it. */
function useWayBack(writing: Writing | null) {
  const lists = useRef<HTMLDivElement>(null);
  // Null until a composer has been open, an empty string for a new post, otherwise the id of the
  // post to return to.
  const last = useRef<string>(null);
  useEffect(() => {
    if (writing) {
      // Notes the post while the composer is open, because `writing` is null by the time the way
      // back is needed.
      last.current = writing.post.id ?? '';
      return;
    }
    // Focus falls to the body when the focused element is removed or hidden. If it is anywhere
    // else, the user has already moved on and it is left alone. The null check keeps the first
    // page load from taking focus.
    if (last.current === null || document.activeElement !== document.body) return;
    // With an empty id, or a post that isn't in the list on show, the search yields nothing and
    // the head of the page gets the focus. The id is escaped because it becomes part of a
    // selector.
    const post = last.current && lists.current?.querySelector(`[data-post="${CSS.escape(last.current)}"]`);
    focusOn(post || lists.current?.querySelector('.scheduler-head'));
  }, [writing]);
  return {
    lists,
    // Replaces the remembered post, for a new one that got its id only by being saved. Call it
    // before the composer closes, since closing triggers the effect that reads it.
    leaveAt(id: string) {
      last.current = id;
    },
  };
}

/** Writes posts for social platforms, and keeps them until a service publishes them. */
export default function VideoSchedulerPage() {
  const { value, error, ask } = useAnswer(() => apiRequest('GET /api/video-scheduler'));
  const [tab, setTab] = useState<Tab>('queue');
  const writing = useWriting();
  const { lists, leaveAt } = useWayBack(writing);
  // The latest failure of loading, deleting or moving. It is kept apart from `error` so that the
  // user can dismiss it while `error` is still set.
  const [problem, setProblem] = useState('');
  // Counts as configured until an answer says otherwise, so a failed load doesn't also ask the
  // user to set up Supabase.
  const { supabaseConfigured = true, data = EMPTY } = value ?? {};

  // Picks just the channel id, so other changes to the sign-in data don't load the posts again.
  const youtube = useLive('youtubeAuth', ({ user }) => user?.channelId);
  // biome-ignore lint/correctness/useExhaustiveDependencies: once, and with another YouTube sign-in; every change here asks by itself.
  useEffect(() => void ask(), [youtube]);
  useEffect(() => {
    if (!error) return;
    setProblem(
      isUnreached(error)
        ? t('Failed to load scheduler data')
        : t("Couldn't load your posts: {error}", { error: error.message }),
    );
  }, [error]);

  // Applies only before the first outcome. After a failed first load the page renders with `EMPTY`
  // and the notice.
  if (!value && !error) {
    return (
      <p className="sd-hint sd-empty" role="status">
        {t('Loading scheduler…')}
      </p>
    );
  }

  // Saves what the composer held when Save was pressed. A post with an id is updated and one
  // without is created. The user may close the composer or open another post during the awaits, so
  // `written` is checked again before anything touches the open one.
  async function save(written: Writing, target: 'queue' | 'draft') {
    const { post, upload } = written;
    // The composer says 'queue' where a post's status says 'scheduled'. An update carries the
    // status inside the post, while a new post is sent with the target.
    const status = target === 'queue' ? 'scheduled' : 'draft';
    // The job id goes along only while the video is still uploading; in other upload states there
    // is no running job to name.
    const uploadJob = upload.state === 'uploading' ? upload.jobId : undefined;
    // A toast, because the notice for `problem` sits in the part that is hidden while the composer
    // is open.
    const failed = (why: string) => toast.error(t("Couldn't save the post: {error}", { error: why }));
    let id = '';
    try {
      const { post: saved } = await (post.id
        ? apiRequest('PUT /api/video-scheduler/post/:id', {
            params: { id: post.id },
            body: { post: { ...post, status }, uploadJob },
          })
        : apiRequest('POST /api/video-scheduler/post', { body: { post, target, uploadJob } }));
      // An answer without a post means it no longer exists. Clearing the id makes the next save
      // take the POST branch and create it anew, and the text stays in the composer meanwhile.
      if (!saved) {
        if (isStillOpen(written)) changePost({ id: undefined });
        return failed(t('it was deleted in the meantime. Save it again to keep it as a new post.'));
      }
      id = saved.id ?? '';
      noteSaved(id, upload);
    } catch (failure) {
      return failed((failure as Error).message);
    }
    // The lists are loaded again even if the composer has moved on to another post, since the save
    // itself went through. Only then does the next line stop, leaving that other post open and the
    // tab unchanged.
    await ask();
    if (!isStillOpen(written)) return;
    leaveAt(id);
    closeComposer();
    setTab(target === 'queue' ? 'queue' : 'drafts');
  }

  /** The lists show how things are, also after a failure. */
  async function change(run: () => Promise<unknown>, failed: (error: string) => string) {
    // Runs a delete or move. The failure is caught here and becomes the notice, so that `ask`
    // still follows.
    await run().catch(failure => setProblem(failed((failure as Error).message)));
    await ask();
  }
  // Shared by every card in the lists. Edit only opens the composer, while delete and move go
  // through `change` and aren't awaited by the card.
  const actions: PostActions = {
    onEdit: post => openComposer(post, data.settings.contentCategory),
    onDelete: ({ id = '' }) =>
      void change(
        () => apiRequest('DELETE /api/video-scheduler/post/:id', { params: { id } }),
        why => t("Couldn't delete the post: {error}", { error: why }),
      ),
    onMove: ({ id = '' }, target) =>
      void change(
        () => apiRequest('POST /api/video-scheduler/post/:id/move', { params: { id }, body: { target } }),
        why => t("Couldn't move the post: {error}", { error: why }),
      ),
  };

  // Adds the number to a tab's label unless it is zero: three queued posts give "Queue 3", none
  // give "Queue".
  const counted = (label: string, { length }: readonly unknown[]) =>
    length > 0 ? `${label} ${length}` : label;
  const tabs: { value: Tab; label: string }[] = [
    { value: 'queue', label: counted(t('Queue'), data.queue) },
    { value: 'drafts', label: counted(t('Drafts'), data.drafts) },
    { value: 'history', label: counted(t('History'), data.history) },
    { value: 'tags', label: t('Tags') },
    { value: 'settings', label: t('Settings') },
  ];

  // Keyed by `opened`, the composer starts with fresh state for each opening. The lists are hidden
  // and not unmounted, so the chosen tab's own state outlasts the writing.
  return (
    <>
      {writing && <PostComposer key={writing.opened} writing={writing} data={data} onSave={save} />}
      {/* It stays as it is behind the composer. */}
      <div ref={lists} hidden={writing !== null}>
        <div className="sd-stack scheduler-page">
          <div className="scheduler-head">
            <button
              type="button"
              className="ui-btn"
              onClick={() => openComposer(null, data.settings.contentCategory)}
            >
              <Plus size={14} aria-hidden="true" />
              {t('New post')}
            </button>
            <Connected connections={data.connections} onSetUp={() => setTab('settings')} />
          </div>
          <SegmentedControl ariaLabel={t('Video Scheduler')} value={tab} options={tabs} onChange={setTab} />
          {problem && (
            <Notice
              tone="danger"
              action={
                <IconButton
                  small
                  icon={X}
                  title={t('Dismiss')}
                  ariaLabel={t('Dismiss error')}
                  onClick={() => setProblem('')}
                />
              }
            >
              {problem}
            </Notice>
          )}
          {!supabaseConfigured && tab !== 'settings' && (
            <Notice
              stack
              action={<NoticeButton onClick={() => setTab('settings')}>{t('Set up')}</NoticeButton>}
            >
              <b>{t("Publishing isn't set up yet")}</b>
              <span>
                {t(
                  'Your posts are saved in a Supabase project of your own. Set it up first, then write them.',
                )}
              </span>
            </Notice>
          )}
          {tab in LISTS && (
            <PostList
              list={tab as keyof typeof LISTS}
              posts={data[tab as keyof typeof LISTS]}
              connections={data.connections}
              {...actions}
            />
          )}
          {tab === 'tags' && <TagsTab savedTags={data.savedTags} onSave={ask} />}
          {tab === 'settings' && <SettingsTab data={data} onSave={ask} />}
        </div>
      </div>
    </>
  );
}
