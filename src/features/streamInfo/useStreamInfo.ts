import { useEffect, useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { Told } from '../../components/controls/index.ts';
import { formatList } from '../../i18n/formatList.ts';
import { t } from '../../i18n/index.ts';
import { useAppWindow, useFrame, useLive, useSetting } from '../../live/index.tsx';
import { usePanel } from '../../live/panel.ts';
import { ApiError, apiRequest } from '../../services/api.ts';
import { useAnswer } from '../../services/useAnswer.ts';
import { type Result, readResults } from './results.ts';
import { fieldsOf, type Info, infoIn, type OwnInfo, ownIn, standingOf, TITLE_PLATFORMS } from './standing.ts';

export type OwnInfos = Partial<Record<string, OwnInfo>>;

/** What the streamer has edited. The rest follows the platforms. */
interface Edits extends Partial<Info> {
  own?: OwnInfos;
}

/** Who is signed in, and `key`, which changes with whatever opens or closes a platform. */
function useSignIns() {
  const twitch = useLive('twitchAuth', ({ connected }) => connected);
  const youtube = useLive('youtubeAuth', ({ connected }) => connected);
  const broadcast = useLive('youtubeAuth', ({ liveChat }) => liveChat?.broadcastId);
  const kick = useLive('kickAuth', ({ connected }) => connected);
  const editsKick = useLive('kickAuth', ({ canEditStreamInfo }) => canEditStreamInfo);
  return { signedIn: { twitch, youtube, kick }, key: [twitch, youtube, broadcast, kick, editsKick].join() };
}

const loadFailure = (error: Error) =>
  error instanceof ApiError && error.status > 0
    ? error.message
    : t('Could not load your stream info. Check that Sendaro is still running.');

/** Title, category and tags as the page shows them, and the way to every platform. */
export function useStreamInfo() {
  const { updateNestedSetting } = useAppWindow();
  const { applyTo, custom, ownCategory } = useSetting('streamInfo');
  const { signedIn, key } = useSignIns();
  const { value, error, ask, set } = useAnswer(() => apiRequest('GET /api/stream-info'));
  const { value: account } = usePanel(
    () => apiRequest('GET /api/stream-info/shared').then(answer => answer.info),
    { streamInfoShared: (_, frame) => frame.info },
  );
  const [edits, setEdits] = useState<Edits>({});
  const [told, setTold] = useState<Told | null>(null);
  const [results, setResults] = useState<readonly Result[]>([]);
  const [isApplying, setApplying] = useState(false);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the dialog over this page may open another platform.
  useEffect(() => void ask(), [ask, key]);
  useFrame('hello', ask);

  const blocks = value?.platforms ?? null;
  const standing = standingOf(blocks, applyTo, signedIn);
  const loaded = blocks && infoIn(blocks, custom);
  // Also set on the service's website, or on another PC. Where each platform has a title of its own, the last one counts.
  const isKnown = account?.signedIn || standing.targets.every(id => custom[id]);
  const shared = loaded && isKnown && account?.title ? account : null;
  const info: Info = {
    title: edits.title ?? shared?.title ?? loaded?.title ?? '',
    category: edits.category ?? (shared?.category || loaded?.category || ''),
    tags: edits.tags ?? loaded?.tags,
  };
  const ownOf = (id: string): OwnInfo => edits.own?.[id] ?? ownIn(blocks ?? {}, id, { custom, ownCategory });

  const edit = (fields: Edits) => setEdits(old => ({ ...old, ...fields }));
  /** Title and category belong together: neither changes by itself while the other one is typed. */
  const editInfo = (fields: Edits) => {
    const { title, category } = info;
    edit('title' in fields || 'category' in fields ? { title, category, ...fields } : fields);
  };
  const editOwn = (id: string, fields: Partial<OwnInfo>) =>
    edit({ own: { ...edits.own, [id]: { ...ownOf(id), ...fields } } });
  const setCustom = (switches: Record<string, boolean>) =>
    updateNestedSetting('streamInfo', 'custom', { ...custom, ...switches });

  /** The own titles that are switched on. */
  const ownOn = (ids: readonly PlatformId[]): OwnInfos =>
    Object.fromEntries(ids.filter(id => custom[id]).map(id => [id, ownOf(id)]));

  const hasPlatform = !blocks || standing.shown.length > 0;
  function whyNot() {
    if (!hasPlatform) return t('To apply, connect a platform first.');
    if (standing.targets.length === 0) {
      return standing.blocked.length < standing.shown.length
        ? t('Switch on a platform above.')
        : t('None of your platforms can be edited right now.');
    }
    return !value && !info.title ? t('Loading your current info…') : '';
  }

  /** Answers what came of it, for whoever shows it elsewhere too. */
  async function send({ title, category, tags }: Info, own: OwnInfos): Promise<Told> {
    const { targets } = standing;
    setResults([]);
    setTold(null);
    if (targets.length === 0) {
      return {
        ok: false,
        text: hasPlatform
          ? t('Nothing to apply to: switch on a platform above that can be edited.')
          : t('To apply, connect a platform first.'),
      };
    }
    setApplying(true);
    setTold({ ok: true, text: t('Applying…') });
    try {
      const body = { title, gameName: category, ...(tags && { tags }) };
      const answer = await apiRequest('POST /api/stream-info', {
        body: blocks ? { ...body, category, targets, overrides: own } : body,
      });
      if (!('results' in answer)) {
        const done = { ok: true, text: t('Updated ✓') };
        setTold(done);
        return done;
      }
      // One that went without a category of its own has none any more.
      const picked = targets.map(id => [id, own[id]?.category ?? '']);
      updateNestedSetting('streamInfo', 'ownCategory', { ...ownCategory, ...Object.fromEntries(picked) });
      const { lines, summary } = readResults(answer.results);
      setResults(lines);
      const refused = lines.filter(({ ok }) => !ok).map(({ name }) => name);
      setTold(
        summary.ok
          ? summary
          : { ok: false, text: t('Not applied to {names}. See why below.', { names: formatList(refused) }) },
      );
      // An own title starts from what its platform shows.
      void ask();
      return summary;
    } catch (failure) {
      const refused = { ok: false, text: (failure as Error).message };
      setTold(refused);
      return refused;
    } finally {
      setApplying(false);
    }
  }

  return {
    info,
    blocks,
    standing,
    hasPlatform,
    custom,
    ownOf,
    ownOn,
    fieldsOf: (id: string) => fieldsOf(blocks, id),
    /** In words, why nothing can be applied; empty when it can. */
    whyNot: whyNot(),
    isApplying,
    told: told ?? (error && { ok: false, text: loadFailure(error) }),
    results,

    edit: editInfo,
    editOwn,
    /** The platform takes its own title, which starts as the one that it shows, or the shared one again. */
    switchOwn(id: PlatformId, on: boolean) {
      setCustom({ [id]: on });
      if (!on || ownOf(id).title) return;
      editOwn(id, { title: blocks?.[id]?.title || info.title });
    },
    /** A category for this platform alone. An own title that was switched off must not come along with it. */
    pickCategory(id: PlatformId, category: string) {
      const title = custom[id] ? ownOf(id).title : '';
      editOwn(id, { title, category });
      setCustom({ [id]: Boolean(category.trim() || title.trim()) });
    },

    apply: () => send(info, ownOn(standing.targets)),
    /** What was saved takes the place of all that is on the page, and goes out. */
    applySaved(saved: Info, own: OwnInfos) {
      edit({ ...saved, own: { ...edits.own, ...own } });
      setCustom(Object.fromEntries(TITLE_PLATFORMS.map(id => [id, Boolean(own[id])])));
      return send(saved, own);
    },
    /** Back to what the platforms show now; what is typed meanwhile stays. */
    async undo() {
      const before = edits;
      setTold(null);
      setResults([]);
      try {
        set(await apiRequest('GET /api/stream-info'));
        setEdits(now => (now === before ? {} : now));
      } catch (failure) {
        setTold({ ok: false, text: loadFailure(failure as Error) });
      }
    },
  };
}
export type StreamInfoState = ReturnType<typeof useStreamInfo>;

export const namesOf = (ids: readonly string[]) => ids.map(platformLabel);
