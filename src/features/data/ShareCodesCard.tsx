/*
 * Makes a share code from a theme, an action or a scene, and takes such a code back in. Export
 * sends a type and an id to the API and shows the code it gets; Import sends a pasted code and
 * tells what was added. The two share no state, only the wordings in `TYPES`, the `failed` helper
 * and the line that shows a result. Export waits for pending changes to be saved first, because
 * its request carries an id and not the item itself.
 */
import { useState } from 'react';
import type { ShareType } from '#shared/contract/share.ts';
import {
  CollapsibleCard,
  CopyButton,
  Field,
  SegmentedControl,
  SelectMenu,
  type Told,
  ToldLine,
} from '../../components/controls/index.ts';
import { msg, t } from '../../i18n/index.ts';
import { useAppWindow, useLive } from '../../live/index.tsx';
import { ApiError, apiRequest } from '../../services/api.ts';

/**
 * Looks at the start alone, in any letter case; whether the rest is intact is found out by the
 * import request.
 */
const PREFIX = /^SND1:/i;

/**
 * The order of the keys here is the order of the options in Export. `satisfies` makes the compiler
 * ask for an entry per ShareType, while `as const` keeps the exact texts. A theme is exported
 * without a pick, so its `choose`, `none` and `first` are not read.
 */
const TYPES = {
  theme: {
    label: msg('Theme'),
    choose: '',
    none: '',
    first: '',
    imported: msg(
      'Imported theme: "{name}". Your settings from before are kept in the backups folder, as {file}. Restore that file to go back.',
    ),
  },
  action: {
    label: msg('Action'),
    choose: msg('Select action…'),
    none: msg('You have no actions yet.'),
    first: msg('Pick an action first.'),
    imported: msg('Imported action: "{name}".'),
  },
  scene: {
    label: msg('Scene'),
    choose: msg('Select scene…'),
    none: msg('You have no scenes yet.'),
    first: msg('Pick a scene first.'),
    imported: msg('Imported scene: "{name}".'),
  },
} as const satisfies Record<ShareType, object>;

const failed = (error: unknown): Told => ({ ok: false, text: (error as Error).message });

function Export() {
  const { saved } = useAppWindow();
  const actions = useLive('settings', settings => settings.actions.items);
  const scenes = useLive('settings', settings => settings.customScenes.scenes);
  const [type, setType] = useState<ShareType>('theme');
  const [id, setId] = useState('');
  const [code, setCode] = useState('');
  const [told, setTold] = useState<Told | null>(null);
  const words = TYPES[type];
  const items: readonly { id: string; name: string }[] = { theme: [], action: actions, scene: scenes }[type];
  // Both locks Generate and gives the hint beside it. With type 'action' and no items it says that
  // there are no actions yet; with three items and none picked it asks for a pick.
  const whyNot = type === 'theme' || id ? '' : items.length === 0 ? t(words.none) : t(words.first);

  // A code belongs to the choice it was made from. A change of type or item and each new run drop
  // the shown one, so that it isn't copied as if it were for the new choice.
  function forget() {
    setCode('');
    setTold(null);
  }
  async function generate() {
    forget();
    // The code is made of what the app has.
    if (!(await saved())) return;
    // Reached only when `saved` answered true; otherwise neither a code nor a message appears
    // here.
    try {
      const answer = await apiRequest('POST /api/share/export', { body: { type, id } });
      setCode(answer.code);
    } catch (error) {
      setTold(failed(error));
    }
  }

  return (
    <>
      <Field label={t('Export')}>
        <SegmentedControl
          value={type}
          options={(Object.keys(TYPES) as ShareType[]).map(value => ({
            value,
            label: t(TYPES[value].label),
          }))}
          onChange={next => {
            setType(next);
            // An id belongs to one list: that of an action, kept here, would count as a picked
            // scene and be sent with the wrong type.
            setId('');
            forget();
          }}
        />
      </Field>
      <div className="sd-list">
        <div className="sd-line">
          {type !== 'theme' && (
            <SelectMenu
              size="md"
              value={id}
              placeholder={t(words.choose)}
              options={items.map(item => ({ value: item.id, label: item.name || item.id }))}
              onChange={next => {
                setId(next);
                forget();
              }}
            />
          )}
          <button type="button" className="ui-btn-secondary" disabled={Boolean(whyNot)} onClick={generate}>
            {t('Generate')}
          </button>
          {whyNot && <span className="sd-hint">{whyNot}</span>}
        </div>
        {code && (
          <div className="sd-line">
            <input
              className="ui-input"
              readOnly
              aria-label={t('Share code')}
              value={code}
              onFocus={({ target }) => target.select()}
            />
            <CopyButton value={code} />
          </div>
        )}
        <ToldLine told={told} />
      </div>
    </>
  );
}

function Import() {
  const [code, setCode] = useState('');
  const [told, setTold] = useState<Told | null>(null);

  async function add() {
    // Spaces and line breaks around a pasted code are no mistake: " snd1:abc " passes, while "abc"
    // is turned away without a request.
    if (!PREFIX.test(code.trim())) {
      return setTold({
        ok: false,
        text: t("That isn't a Sendaro share code. Share codes start with SND1: (copy the whole code)."),
      });
    }
    try {
      const answer = await apiRequest('POST /api/share/import', { body: { code: code.trim() } });
      // `savedAs` may be left out of the answer. Only the wording for a theme has a place for
      // `file`.
      const { type, name, savedAs: file = '' } = answer;
      setTold({ ok: true, text: t(TYPES[type].imported, { name, file }) });
      // Emptied only after success, so a code that failed stays in the field to be corrected.
      // Setting it from here doesn't go through `onChange`, so the message just set stays too.
      setCode('');
    } catch (error) {
      // Status 400 is taken as a fault in the code itself and gets advice on copying it again.
      // Other errors, such as a failed connection, say nothing about the code and show their own
      // message.
      const isNoCode = error instanceof ApiError && error.status === 400;
      setTold(
        isNoCode
          ? {
              ok: false,
              text: t('This code is cut off or damaged. Copy the whole code again and paste it here.'),
            }
          : failed(error),
      );
    }
  }

  return (
    <Field label={t('Import')}>
      <div className="sd-line">
        <input
          className="ui-input"
          spellCheck={false}
          placeholder={t('Paste a SND1:… code')}
          aria-label={t('Paste a SND1:… code')}
          value={code}
          onChange={({ target }) => {
            setCode(target.value);
            // The message was about the former text.
            setTold(null);
          }}
          onKeyDown={({ key, nativeEvent }) => {
            // Enter may also finish a word in an input method, which must not send the code. The
            // test for text repeats the button's `disabled`, as Enter doesn't go through the
            // button.
            if (key === 'Enter' && !nativeEvent.isComposing && code.trim()) add();
          }}
        />
        <button
          type="button"
          className="ui-btn-secondary"
          disabled={!code.trim()}
          title={code.trim() ? undefined : t('Paste a code first')}
          onClick={add}
        >
          {t('Import')}
        </button>
      </div>
      <ToldLine told={told} />
    </Field>
  );
}

/** Themes, actions and scenes that streamers hand each other as a text. */
export const ShareCodesCard = () => (
  <CollapsibleCard
    id="dataCodes"
    title={t('Share codes')}
    hint={t('Export a theme, action, or scene as a code others can import, and paste theirs.')}
  >
    <Export />
    <Import />
  </CollapsibleCard>
);
