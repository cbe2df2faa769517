/*
 * Renders the form that adds or edits one place the relay sends to. The draft hook holds what is
 * typed and judges it, the `saving` prop runs the request, and the form ties the two together.
 * Three ways lead to the same `save`: the submit button sends the typed key, the card for making a
 * key adds `createWith`, and the button of the key box adds `fetchKey`. The refusal of the last
 * save flows back into the draft, which can answer it by asking for the key again.
 */
import '../relay.css';
import './destinations.css';
import type { Feed } from '#shared/relay/destinations.ts';
import type { PublicPreset } from '#shared/relay/presets.ts';
import { Field, Form, Notice, SegmentedControl, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import type { RelayState } from '../state/useRelay.ts';
import { YoutubeKeyGuide } from '../youtube/YoutubeKeyGuide.tsx';
import { type Initial, useDestinationDraft } from './draft.ts';
import { KeyField } from './KeyField.tsx';
import { MakeKeyCard } from './MakeKeyCard.tsx';
import { PlatformHelp } from './PlatformHelp.tsx';
import type { SaveDestination } from './useSaveDestination.ts';

/**
 * The preset's own wording wins over the sentence about its default server. A preset with neither
 * gives undefined, and so does an unknown platform.
 */
function serverHint(preset: PublicPreset | undefined) {
  if (preset?.serverHint) return t(preset.serverHint);
  return preset?.server ? t('Leave empty to use {server}', { server: preset.server }) : undefined;
}

/**
 * With a phone as the source, the wording speaks of its app and second stream, as the OBS scenes
 * named below don't apply there.
 */
function canvasHint(feed: Feed, isPhone: boolean) {
  if (isPhone) {
    return feed === 'vertical'
      ? t("Takes a second stream, which your phone's app sends to an address of its own.")
      : t('Takes the stream of your phone, whichever way you hold it.');
  }
  return feed === 'vertical'
    ? t('Takes the vertical stream: the vertical scenes of the Sendaro plugin for OBS.')
    : t("Takes OBS's main stream.");
}

interface DestinationEditorProps {
  relay: RelayState;
  /**
   * Without an `id` the form adds, with one it edits. The typed boxes are filled from it once, on
   * mount, so another destination needs a fresh mount, while the id, the saved server and
   * `keyConfigured` are read again on each render.
   */
  initial: Initial;
  saving: SaveDestination;
  onCancel: () => void;
  /** The platform was picked before. */
  isLocked?: boolean;
  /** In a dialog that scrolls, the buttons stay in sight. */
  pinsActions?: boolean;
}

/** One platform account that the stream goes to: added, or edited in place of its row. */
export function DestinationEditor(props: DestinationEditorProps) {
  const { relay, initial, saving, onCancel, isLocked = false, pinsActions = false } = props;
  const { presets, isCloud, status } = relay;
  const { save, isSaving, error } = saving;
  const draft = useDestinationDraft({ initial, presets, isCloud, error });
  const { isNew, preset, platform, label } = draft;
  // Two things must hold: the platform is among those whose key can be read, and its account is
  // connected. Before the status has come this is undefined, and the key box gets no `onFetch`, so
  // it shows no button.
  const canFetch = status?.keySources.includes(platform) && status.keyAccounts[platform]?.connected;
  // When editing, this would also count the destination itself. It is read only beside `isNew`,
  // where each match is another, saved destination.
  const isSecond = status?.destinations.some(one => one.platform === platform) ?? false;

  // Repeats the condition of the disabled button, so that a submit which reaches the form another
  // way can't start a second save or send a blocked draft. Fetching or making a key calls `save`
  // directly, since a draft that lacks its key is blocked and those calls are what brings one.
  function submit() {
    if (!isSaving && !draft.isBlocked) void save(draft.toSave());
  }
  // The `key` on the card for making a key mounts it anew for each platform, so a token typed for
  // one service isn't carried over to the next. The error notice stays away while the key is asked
  // for again, because the key box then says so in its own place.
  return (
    <Form className="sd-stack relay-editor" onSubmit={submit}>
      {!isLocked && (
        <Field label={t('Platform')}>
          <SelectMenu
            size="md"
            value={platform}
            options={presets.map(({ id, label: name }) => ({ value: id, label: t(name) }))}
            onChange={draft.pickPlatform}
          />
        </Field>
      )}
      {isNew && preset?.eligibility && (
        <Notice tone="warning" stack className="relay-wide">
          <b>{t('Before you start')}</b>
          <span>{t(preset.eligibility)}</span>
        </Notice>
      )}
      {preset?.keyHelp && (
        <div className="sd-well sd-list">
          <b>{t("Where's the key?")}</b>
          <PlatformHelp help={preset.keyHelp} />
        </div>
      )}
      {isNew && preset?.goLiveHelp && (
        <div className="sd-well sd-list">
          <b>{t('Each time you go live')}</b>
          <PlatformHelp help={preset.goLiveHelp} />
        </div>
      )}
      {isNew && platform === 'youtube' && <YoutubeKeyGuide isSecond={isSecond} />}
      <MakeKeyCard
        key={platform}
        platform={platform}
        label={label}
        isSaving={isSaving}
        onMake={createWith => void save(draft.toSave({ createWith }))}
      />
      <Field
        label={t('Name')}
        hintInline={t('Optional. Helps when you stream to two channels on one platform.')}
      >
        <input
          className="ui-input"
          maxLength={60}
          placeholder={label}
          value={draft.name}
          onChange={({ target }) => draft.setName(target.value)}
        />
      </Field>
      <div className="sd-list">
        <Field label={t('Server')} hintInline={serverHint(preset)}>
          <input
            className="ui-input"
            data-invalid={Boolean(draft.serverFault) || undefined}
            maxLength={500}
            spellCheck={false}
            autoComplete="off"
            placeholder={preset?.server || (platform === 'srt' ? 'srt://…' : 'rtmps://…')}
            value={draft.server}
            onChange={({ target }) => draft.setServer(target.value)}
          />
        </Field>
        {draft.serverFault && (
          <p className="relay-tone" data-tone="danger" role="alert">
            {draft.serverFault}
          </p>
        )}
      </div>
      <KeyField
        draft={draft}
        isKeySaved={initial.keyConfigured === true}
        isCloud={isCloud}
        isSaving={isSaving}
        onFetch={canFetch ? () => void save(draft.toSave({ fetchKey: true })) : undefined}
      />
      <Field label={t('Canvas')} hintInline={canvasHint(draft.feed, status?.ingestSource === 'phone')}>
        <SegmentedControl
          value={draft.feed}
          options={[
            { value: 'main', label: t('Horizontal') },
            { value: 'vertical', label: t('Vertical') },
          ]}
          onChange={draft.setFeed}
        />
      </Field>
      <div className="relay-actions" data-pinned={pinsActions || undefined}>
        {error && !draft.isKeyAskedAgain && (
          <Notice tone="danger" role="alert">
            {error}
          </Notice>
        )}
        <div className="sd-line">
          <button type="submit" className="ui-btn" disabled={isSaving || draft.isBlocked}>
            {isSaving ? t('Saving…') : isNew ? t('Add platform') : t('Save')}
          </button>
          <button type="button" className="ui-btn-ghost" disabled={isSaving} onClick={onCancel}>
            {t('Cancel')}
          </button>
          {draft.missing && !isSaving && <span className="sd-hint">{draft.missing}</span>}
        </div>
      </div>
    </Form>
  );
}
