import { useEffect, useState } from 'react';
import { siteApiRequest, sitePost } from '../../../services/siteApi.ts';
import { useAnswer } from '../../../services/useAnswer.ts';
import { type ChannelPageState, type Edits, isFilled, type PageForm, unsent } from './rules.ts';

const PATH = '/api/channel-page';
const LINK = { platform: '', url: '' };
const SHAPE = {
  page: { name: '', title: '', bio: '', links: [LINK] },
  suggestions: [{ ...LINK, label: '' }],
  platforms: [{ id: '', label: '', host: '' }],
  limits: {},
  url: '',
  base: '',
};
const TYPING_MS = 400;

/** What is wrong with an address that nobody has saved yet, asked once the streamer rests. */
export function useNameProblem(name: string, saved: string) {
  const [problem, setProblem] = useState('');
  useEffect(() => {
    if (!name || name === saved) return setProblem('');
    let isCurrent = true;
    const timer = setTimeout(() => {
      const path = `${PATH}/name?n=${encodeURIComponent(name)}`;
      siteApiRequest<{ problem?: string }>(path, { method: 'GET' }).then(
        answer => isCurrent && setProblem(answer.problem ?? ''),
        () => {},
      );
    }, TYPING_MS);
    return () => {
      isCurrent = false;
      clearTimeout(timer);
    };
  }, [name, saved]);
  return problem;
}

/** The streamer's public page, as the service has it and as it is being edited. */
export function useChannelPage() {
  const { value, error, isAsking, ask, set } = useAnswer(() =>
    siteApiRequest<ChannelPageState>(PATH, { method: 'GET', shape: SHAPE }),
  );
  /** Null until the first: a page without channels begins with those that the service found. */
  const [edits, setEdits] = useState<Edits | null>(null);
  const [isSaving, setSaving] = useState(false);
  const [saveError, setSaveError] = useState('');
  const [hasSaved, setSaved] = useState(false);
  // Also after a new sign-in, which may have been what was missing.
  useEffect(() => {
    setSaveError('');
    void ask();
  }, [ask]);

  const found = value?.suggestions.map(({ platform, url }) => ({ platform, url })) ?? [];
  const own = edits ?? (value?.page.links.length ? {} : { links: found });
  const form: PageForm | null = value && { ...value.page, ...own };

  async function save(more: Edits = {}) {
    if (!form) return;
    setSaving(true);
    setSaveError('');
    try {
      const body = { ...form, ...more, links: form.links.filter(isFilled) };
      set(await sitePost<ChannelPageState>(PATH, body, SHAPE));
      setEdits(now => unsent(now ?? {}, own));
      setSaved(true);
    } catch (failure) {
      setSaveError((failure as Error).message);
    }
    setSaving(false);
  }

  return {
    value,
    form,
    error,
    isAsking,
    ask,
    edit: (change: Edits) => setEdits(now => ({ ...(now ?? own), ...change })),
    save,
    isSaving,
    saveError,
    isSaved: hasSaved && Object.keys(own).length === 0,
  };
}

type Editor = ReturnType<typeof useChannelPage>;
/** The same once it is loaded. */
export type ChannelPageEdit = Omit<Editor, 'value' | 'form' | 'error' | 'isAsking' | 'ask'> & {
  [Field in 'value' | 'form']: NonNullable<Editor[Field]>;
};
