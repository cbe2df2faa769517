/*
 * Edits what belongs to a scene as a whole, then shows the URLs for streaming software and the
 * buttons for the desktop window. SceneSettings puts the scene and its change function into the
 * SceneFields context, where TriggerSection finds them; the name and the sliders use the props
 * directly. Each edit goes out at once as partial fields, with no draft kept here. The source and
 * window sections leave the scene alone: one offers addresses to copy, the other sends commands to
 * the app.
 */
import { verbatim } from '#shared/msg.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import type { CustomScene } from '#shared/settings/customScenes.ts';
import {
  CopyableUrl,
  DockSection,
  Field,
  MutedText,
  SelectMenu,
} from '../../../../components/controls/index.ts';
import { lookFields, OtherPcNotice } from '../../../../components/look/index.ts';
import { t } from '../../../../i18n/index.ts';
import { PC_ORIGIN } from '../../../../services/address.ts';
import { apiPostWithToast } from '../../../../services/api.ts';
import { moveWindow } from '../../moveWindow/moveWindow.ts';
import { SceneFields } from './fields.ts';
import { openSceneWindow } from './SceneList.tsx';
import { TRIGGERS, type Trigger } from './triggers.ts';

/**
 * Edited provides the scene and its change function and useEdited reads them, so a section that
 * calls useEdited has to be rendered inside Edited.
 */
const { Edited, useEdited } = SceneFields;
/**
 * The most characters that the inputs for the name and the chat command accept.
 */
const LONGEST = 100;
/**
 * Stored in the trigger as it is, in place of a platform's id, and shown as "Any platform".
 */
const ANY = '*';
/**
 * The menu keeps this order, after the entry for any platform. The ids are stored as they are and
 * named by platformLabel.
 */
const PLATFORMS = ['twitch', 'tiktok', 'kick', 'youtube', 'instagram', 'facebook', 'rumble'] as const;

function TriggerSection() {
  const {
    section: { trigger },
    change,
  } = useEdited();
  // The trigger is an object inside the scene, and a change replaces it whole, so its other fields
  // have to be copied along. Choosing "kick" for a chat command sends the type and the command
  // again with the new platform. For the same reason the command's text outlasts a switch to
  // another type, though its input is hidden meanwhile.
  const edit = (fields: Partial<Trigger>) => change({ trigger: { ...trigger, ...fields } });
  return (
    <DockSection dense title={t('Trigger')}>
      <Field label={t('Type')}>
        <SelectMenu
          size="md"
          value={trigger.type}
          options={(Object.keys(TRIGGERS) as Trigger['type'][]).map(type => ({
            value: type,
            label: t(TRIGGERS[type].label),
          }))}
          onChange={type => edit({ type })}
        />
      </Field>
      {trigger.type === 'chat_command' && (
        <Field label={t('Command')}>
          <input
            type="text"
            className="ui-input"
            placeholder={verbatim('!lurk')}
            maxLength={LONGEST}
            value={trigger.chatCommand}
            onChange={({ target }) => edit({ chatCommand: target.value })}
          />
        </Field>
      )}
      <Field label={t('Platform')}>
        <SelectMenu
          size="md"
          value={trigger.platform}
          options={[ANY, ...PLATFORMS].map(id => ({
            value: id,
            label: id === ANY ? t('Any platform') : platformLabel(id),
          }))}
          onChange={platform => edit({ platform: platform as Trigger['platform'] })}
        />
      </Field>
    </DockSection>
  );
}

/**
 * Both addresses share one origin and differ in the `obs` parameter, which chooses between the
 * combined page and custom scenes alone. The title comes from outside because streaming programs
 * name this kind of source differently.
 */
const SourceSection = ({ title }: { title: string }) => (
  <DockSection dense title={title}>
    <OtherPcNotice />
    <b>{t('⭐ Recommended: one URL for every alert type')}</b>
    <MutedText>
      {t(
        'Plays custom scenes and the alert box from one Browser Source. Follows always show; subs, gifts, cheers, raids and tips show when "{option}" is on under Alerts, Alert Box. Size it to your full canvas (e.g. 1920×1080).',
        { option: t('Show supporter alerts there') },
      )}
    </MutedText>
    <CopyableUrl url={`${PC_ORIGIN}/?obs=alerts`} />
    <MutedText>{t('Or split into a dedicated source for just custom scenes:')}</MutedText>
    <CopyableUrl url={`${PC_ORIGIN}/?obs=customscenes`} />
  </DockSection>
);

/**
 * Acts on the one window and not on the scene being edited, so it takes no props and reads no
 * context.
 */
const WindowSection = () => (
  <DockSection dense title={t('Desktop overlay window')}>
    <MutedText>
      {t(
        'Optional always-on-top transparent window for VR overlay capture (XSOverlay / OVR Toolkit) or as a desktop alert layer.',
      )}
    </MutedText>
    <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={openSceneWindow}>
      {t('Open overlay window')}
    </button>
    <button
      type="button"
      className="ui-btn-secondary ui-btn-sm"
      onClick={() => moveWindow('customScenes', true)}
    >
      {t('Move overlay window')}
    </button>
    <button
      type="button"
      className="ui-btn-secondary ui-btn-sm"
      onClick={() =>
        apiPostWithToast('POST /api/customscenes/close', {
          failMessage: t('Could not close the scenes window'),
        })
      }
    >
      {t('Close overlay window')}
    </button>
  </DockSection>
);

interface SceneSettingsProps {
  scene: CustomScene;
  /**
   * Gets only the changed fields, which the dock merges into the selected scene.
   */
  onChange: (fields: Partial<CustomScene>) => void;
  /** What the streaming program calls a browser source. */
  browserSource: string;
}

/** What belongs to a scene as a whole, and how it gets on stream. */
export function SceneSettings({ scene, onChange, browserSource }: SceneSettingsProps) {
  // Ties the sliders to this scene, so each needs just a field name, a label and a range. The
  // duration goes from 500 to 30,000 ms in steps of 250, which the scene list shows in seconds:
  // 2750 becomes 2.75.
  const { slider } = lookFields(scene, onChange);
  return (
    <Edited value={{ section: scene, change: onChange }}>
      <DockSection dense title={t('Scene settings')}>
        <Field label={t('Name')}>
          <input
            type="text"
            className="ui-input"
            maxLength={LONGEST}
            value={scene.name}
            onChange={({ target }) => onChange({ name: target.value })}
          />
        </Field>
        {slider('durationMs', t('Duration'), 500, 30_000, { step: 250, suffix: 'ms' })}
        {slider('opacity', t('Opacity'), 0, 1, { step: 0.05, suffix: '' })}
      </DockSection>
      <TriggerSection />
      <SourceSection title={browserSource} />
      <WindowSection />
    </Edited>
  );
}
