/*
 * Builds the page for chat translation, highlighted keywords and the export of the look as a share
 * code. The three cards do not depend on each other: the first two read and write look settings
 * directly, and the export asks the app for a code once the settings are saved. The only state
 * held here is the keyword being typed.
 */
import './words.css';
import { X } from 'lucide-react';
import { type FormEvent, useState } from 'react';
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import {
  CopyButton,
  Field,
  MutedText,
  SectionCard,
  SelectMenu,
  SwitchRow,
  tellIfFull,
} from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { useAppWindow, useLookSetting } from '../../../live/index.tsx';
import { apiRequest } from '../../../services/api.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { TranslatorFields } from '../../translation/index.ts';
import { TabEnd } from './TabEnd.tsx';

/**
 * The keys are what is stored as the target, and the menu lists them in this order. The labels go
 * through t only when the menu is drawn, so the table itself is not bound to one language.
 */
const TARGETS = {
  en: msg('English (en)'),
  es: msg('Spanish (es)'),
  fr: msg('French (fr)'),
  de: msg('German (de)'),
  pt: msg('Portuguese (pt)'),
  it: msg('Italian (it)'),
  ja: msg('Japanese (ja)'),
  ko: msg('Korean (ko)'),
  zh: msg('Chinese (zh)'),
  ru: msg('Russian (ru)'),
};

function Translation() {
  const { updateSetting } = useAppWindow();
  const translation = useLookSetting('translation');
  // The switch writes enabled and target together, since translation is stored as one object. A
  // target picked earlier survives switching off and on; without one, 'en' is stored, so the menu
  // has a value as soon as it appears.
  return (
    <SectionCard
      title={t('Translation')}
      hint={t(
        'Chat written in another language shows on your stream translated into the language you pick. Very short messages can stay as they are. Viewers see only the translated line, not both.',
      )}
    >
      <SwitchRow
        label={t('Translate chat in other languages')}
        hint={t("Translated messages get a small 'A' in front, so viewers can tell.")}
        checked={translation.enabled}
        onChange={enabled => updateSetting('translation', { enabled, target: translation.target || 'en' })}
      />
      {translation.enabled && (
        <Field label={t('Target language')} hint={t('Messages already in this language stay as they are.')}>
          <SelectMenu
            size="md"
            value={translation.target}
            options={Object.entries(TARGETS).map(([value, label]) => ({ value, label: t(label) }))}
            onChange={target => updateSetting('translation', { ...translation, target })}
          />
        </Field>
      )}
      {translation.enabled && <TranslatorFields target={translation.target} />}
    </SectionCard>
  );
}

function Keywords() {
  const { updateSetting } = useAppWindow();
  const keywords = useLookSetting('keywords');
  const color = useLookSetting('keywordColor');
  // Holds the text as typed. It is trimmed and put in lower case only when it is added.
  const [typed, setTyped] = useState('');

  // Handles both the button and the Enter key, as both submit the form. The checks run in order:
  // blank, no letter or digit, already listed, list full. Only a word that passes them all is
  // appended.
  function add(event: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    event.preventDefault();
    // " Hello " becomes "hello". As the words added here are all in lower case, the plain includes
    // check below also catches "HELLO" as a duplicate.
    const word = typed.trim().toLowerCase();
    if (!word) return;
    // The box is emptied for a word that is turned down as well; only blank input leaves it
    // untouched.
    setTyped('');
    // One letter or digit of any script is enough: "gg!" and "7" pass, "!!!" does not. The u flag
    // is needed for the \p classes to work.
    if (!/[\p{L}\p{N}]/u.test(word)) {
      toast(t("Emoji and symbols keep their own look, so they can't stand out. Type a word."), 'info');
    } else if (keywords.includes(word)) toast(t('"{word}" is already on the list.', { word }), 'info');
    else if (!tellIfFull(keywords, ARRAY_MAX_LEN)) updateSetting('keywords', [...keywords, word]);
  }

  // The word is both the React key and what removal filters by, which relies on the list having no
  // duplicates. The keyword colour reaches the stylesheet through the --keyword property.
  return (
    <SectionCard
      title={t('Keywords')}
      hint={t('Words in this list will be highlighted in chat using your accent color. Case insensitive.')}
    >
      {keywords.length === 0 && <MutedText>{t('No keywords yet. Add one below.')}</MutedText>}
      <ul className="sd-tags keywords" style={{ '--keyword': color }} data-usage-ignore>
        {keywords.map(word => (
          <li key={word} className="sd-tag">
            <span>{word}</span>
            <button
              type="button"
              title={t('Remove')}
              aria-label={t('Remove {word}', { word })}
              onClick={() =>
                updateSetting(
                  'keywords',
                  keywords.filter(one => one !== word),
                )
              }
            >
              <X size={12} aria-hidden="true" />
            </button>
          </li>
        ))}
      </ul>
      <form className="keyword-adder" onSubmit={add}>
        <input
          className="ui-input"
          placeholder={t('Add keyword…')}
          aria-label={t('Keyword to add')}
          autoComplete="off"
          value={typed}
          onChange={event => setTyped(event.target.value)}
        />
        <button type="submit" className="ui-btn-secondary">
          {t('Add')}
        </button>
      </form>
    </SectionCard>
  );
}

function Export() {
  const { saved } = useAppWindow();
  // The request names only the type and carries no settings, so saved() has to finish first or the
  // code could miss the latest change. If saving or the request fails, the promise rejects and
  // CopyButton gets the error instead of a code.
  async function makeCode() {
    // The code is made of what the app has.
    if (!(await saved())) throw new Error('not saved');
    const { code } = await apiRequest('POST /api/share/export', { body: { type: 'theme' } });
    return code;
  }
  return (
    <SectionCard
      title={t('Export')}
      hint={t(
        'The look of your chat overlay as a share code, to pass on or keep as a backup. Paste it under Data, Share codes to bring it back.',
      )}
    >
      <div className="sd-line">
        <CopyButton value={makeCode} label={t('Copy share code')} />
        <button type="button" className="ui-btn-ghost" onClick={() => openTab('dataManager')}>
          {t('Import a code')}
        </button>
      </div>
    </SectionCard>
  );
}

export default function WordsTab() {
  return (
    <>
      <Translation />
      <Keywords />
      <Export />
      <TabEnd group="keywords" label={t('Reset Keywords to defaults')} />
    </>
  );
}
