import { DEFAULT_LANGUAGE, type Part, type Translator } from './core.ts';

type Catalogs = Readonly<Record<string, () => Promise<{ default: unknown }>>>;

/** Loads the catalogs of what a page shows, and switches only once they are there. */
export function createParts(
  { addMessages, getLanguage, setLanguage }: Pick<Translator, 'addMessages' | 'getLanguage' | 'setLanguage'>,
  catalogs: Catalogs,
) {
  const inUse = new Set<Part>(['common']);
  const loaded = new Set<string>();

  async function loadPart(language: string, part: Part) {
    const name = `${language}/${part}`;
    const load = loaded.has(name) ? undefined : catalogs[name];
    if (!load) return;
    try {
      addMessages(language, (await load()).default);
      loaded.add(name);
    } catch (error) {
      // English stays, and the next call tries again.
      console.warn(`[i18n] couldn't load ${name}: ${(error as Error).message}`);
    }
  }

  async function loadParts(language: string | null | undefined, parts: Iterable<Part>) {
    if (!language || language === DEFAULT_LANGUAGE) return;
    await Promise.all([...parts].map(part => loadPart(language, part)));
  }

  /** `stillWanted` is asked once the texts are there: a later choice may have overtaken this one. */
  async function startLanguage(
    language: string | null | undefined,
    parts: readonly Part[],
    stillWanted = () => true,
  ) {
    for (const part of parts) inUse.add(part);
    await loadParts(language, inUse);
    if (stillWanted()) setLanguage(language);
  }

  /** For a page module whose texts belong to further parts. */
  async function withParts<Module>(parts: readonly Part[], load: () => Promise<Module>): Promise<Module> {
    for (const part of parts) inUse.add(part);
    const [module] = await Promise.all([load(), loadParts(getLanguage(), parts)]);
    return module;
  }

  return { loadParts, startLanguage, withParts };
}
