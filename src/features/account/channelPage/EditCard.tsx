/*
 * Edits the page's address, name, bio, channels and mode. The inputs show the form and report only
 * the field that changed through `edit`, which gathers the changes without sending them. The save
 * button then sends the form as a whole. The address is also checked with the service while it is
 * being typed, and a problem with it holds the button back.
 */
import { Check, Link2, Plus, RadioTower } from 'lucide-react';
import { useRef } from 'react';
import { ChoiceCards, Field, SectionCard, useNewRow } from '../../../components/controls/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { ChannelLinkRow } from './ChannelLinkRow.tsx';
import { NO_NAME } from './ChannelPagePreview.tsx';
import { typedName } from './rules.ts';
import { type ChannelPageEdit, useNameProblem } from './useChannelPage.ts';

/**
 * The ids are stored as the form's `mode`, and ChannelPagePreview compares with 'live', so an id
 * can't be renamed here alone. Names and notes are translated when the card is drawn.
 */
const CHANNEL_PAGE_MODES = [
  {
    id: 'channels',
    icon: Link2,
    name: msg('Channels only'),
    note: msg('Your channel links, no live status.'),
    recommended: true,
  },
  {
    id: 'live',
    icon: RadioTower,
    name: msg("Show who's live"),
    note: msg("Also marks the channels you're live on right now."),
  },
];

/**
 * The list of channels with its suggestions. Each change hands `edit` a new array: `with` and
 * `toSpliced` copy, which matters because the form can share its array with the loaded page.
 * `edit` replaces the `links` field as a whole, so the array must hold the untouched rows too.
 */
function Links({ value, form, edit }: Pick<ChannelPageEdit, 'value' | 'form' | 'edit'>) {
  const { platforms, suggestions, limits } = value;
  const { links } = form;
  const list = useRef<HTMLUListElement>(null);
  // Follows the list by its number of rows. Only the add button announces a row through
  // `expectRow`; a suggestion arrives already filled in.
  const expectRow = useNewRow(list, links.length);
  // Blank rows count as well, although a save leaves them out. `>=` also covers a list that is
  // already longer than the limit.
  const isFull = links.length >= limits.links;
  // Compared by the exact address: a suggestion goes once a row holds it and comes back when that
  // row is removed or its address is changed. On a page with no saved links and no edits, the form
  // already begins with the suggestions, so none are offered here.
  const unused = suggestions.filter(({ url }) => !links.some(link => link.url === url));
  return (
    <div className="sd-field">
      <span className="ui-label">{t('Your channels')}</span>
      <span className="sd-hint">{t("Links go only to each platform's own site.")}</span>
      {links.length === 0 && <p className="sd-hint">{t('No channels yet.')}</p>}
      <ul ref={list} className="sd-list">
        {links.map((link, index) => (
          <ChannelLinkRow
            key={index}
            link={link}
            index={index}
            platforms={platforms}
            onChange={(at, next) => edit({ links: links.with(at, next) })}
            onRemove={at => edit({ links: links.toSpliced(at, 1) })}
          />
        ))}
      </ul>
      <div className="sd-line">
        {unused.map(({ platform, url, label }) => (
          <button
            key={platform + url}
            type="button"
            className="sd-chip"
            onClick={() => edit({ links: [...links, { platform, url }] })}
          >
            <Plus size={12} aria-hidden="true" />
            <span translate="no">{`${label}: ${url.replace(/^https:\/\/(www\.)?/, '')}`}</span>
          </button>
        ))}
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={isFull}
          title={isFull ? t('Up to {n} links', { n: limits.links }) : undefined}
          onClick={() => {
            // Comes before the edit, so the row is already expected when the list grows.
            expectRow();
            // Twitch is only a start: typing "kick.com/owl" switches the row to Kick if that
            // platform is in the list. While the address is blank, the row stays out of the
            // preview and out of what is saved.
            edit({ links: [...links, { platform: 'twitch', url: '' }] });
          }}
        >
          {t('Add a channel')}
        </button>
      </div>
    </div>
  );
}

/**
 * `save` takes further edits as its argument, so the button calls it through an arrow function;
 * passed directly, it would spread the click event into the request. In the status line an error
 * goes before "Saved", which needs a save and no edits left, and so disappears with the next
 * change.
 */
export function EditCard({ value, form, edit, save, isSaving, saveError, isSaved }: ChannelPageEdit) {
  const { base, limits, page } = value;
  // Empty while the name is blank or the same as the saved one, so neither is looked up or holds
  // back the save. Any other name is asked about after a pause of 400 ms. The field itself has
  // already filtered the typing: "Owl Casts!" becomes "owlcasts".
  const problem = useNameProblem(form.name.trim().toLowerCase(), page.name);
  return (
    <SectionCard title={t('Edit your page')}>
      <div className="sd-field">
        <label className="ui-label" htmlFor="page-name">
          {t('Address')}
        </label>
        <div className="sd-inline-field">
          <span className="sd-inline-label" translate="no">
            {base.replace(/^https?:\/\//, '')}
          </span>
          <input
            id="page-name"
            maxLength={25}
            spellCheck={false}
            placeholder={t('yourname')}
            aria-invalid={problem !== ''}
            aria-describedby="page-name-note"
            value={form.name}
            onChange={({ target }) => edit({ name: typedName(target.value) })}
          />
        </div>
        <span id="page-name-note" className={problem ? 'sd-told' : 'sd-hint'} role="status">
          {problem || t('3 to 25 letters, numbers, - and _. You can change it 3 times a day.')}
        </span>
      </div>
      <Field label={t('Name on the page')}>
        <input
          className="ui-input"
          maxLength={limits.title}
          placeholder={form.name || t(NO_NAME)}
          value={form.title}
          onChange={({ target }) => edit({ title: target.value })}
        />
      </Field>
      <Field label={t('Short bio (optional)')}>
        <input
          className="ui-input"
          maxLength={limits.bio}
          placeholder={t('What you stream, and when')}
          value={form.bio}
          onChange={({ target }) => edit({ bio: target.value })}
        />
      </Field>
      <Links value={value} form={form} edit={edit} />
      <div className="sd-field">
        <span className="ui-label">{t('What it shows')}</span>
        <ChoiceCards
          label={t('What your page shows')}
          value={form.mode}
          choices={CHANNEL_PAGE_MODES.map(({ id, icon, name, note, recommended }) => ({
            value: id,
            icon,
            title: t(name),
            note: t(note),
            badge: recommended ? { text: t('Recommended'), tone: 'accent' } : undefined,
          }))}
          onChange={mode => edit({ mode })}
        />
      </div>
      <div className="sd-line">
        <button type="button" className="ui-btn" disabled={isSaving || problem !== ''} onClick={() => save()}>
          {isSaving ? t('Saving…') : t('Save')}
        </button>
        <span role="status" className="sd-told" data-ok={!saveError}>
          {saveError ||
            (isSaved && (
              <span className="page-saved">
                <Check size={14} aria-hidden="true" />
                {t('Saved')}
              </span>
            ))}
        </span>
      </div>
    </SectionCard>
  );
}
