/*
 * Draws the form that narrows a trigger down: who may set it off, how long it then rests, and what
 * happens to calls in the meantime. The trigger's type decides which fields appear: the role menu
 * and the chat reply need a role trigger, the viewer names and the cooldown per viewer a viewer
 * trigger. No state is kept here; a change copies the whole trigger with the new field and goes to
 * the parent. Defaults are for display and are not stored along with other changes.
 */
import { isRoleTrigger, isViewerTrigger } from '#shared/actions/triggerTypes.ts';
import { WAIT_REPLY } from '#shared/actions/waitReply.ts';
import { msg } from '#shared/msg.ts';
import type { ActionTrigger } from '#shared/settings/actions.ts';
import { WHO_FOLLOWS } from '#shared/whoFollows.ts';
import {
  Field,
  SegmentedControl,
  SelectMenu,
  TagListInput,
  TokenInput,
} from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { DelayPicker } from './DelayPicker.tsx';

/**
 * Pairs of the stored permission and its label. The labels go through t() when the menu is drawn,
 * not when the module loads.
 */
const WHO = [
  ['everyone', msg('Everyone')],
  ['followers', msg('Followers and up')],
  ['subs', msg('Subscribers and VIPs')],
  ['vips', msg('VIPs and mods')],
  ['mods', msg('Mods')],
  ['broadcaster', msg('Only you')],
] as const;

interface LimitsProps {
  trigger: ActionTrigger;
  onChange: (trigger: ActionTrigger) => void;
}

/** Who may set the action off, and how often. */
export function Limits({ trigger, onChange }: LimitsProps) {
  // Builds on the trigger of this render, so fields that change together belong in one call: a
  // second call before the next render would start from the old trigger and drop the first change.
  const set = (fields: Partial<ActionTrigger>) => onChange({ ...trigger, ...fields });
  const isChat = isRoleTrigger(trigger.type);
  const byViewers = isViewerTrigger(trigger.type);
  // These defaults stand in for undefined only. An empty permission is replaced further down,
  // where the menu gets its value.
  const { permission = 'everyone', user = '', cooldownMs = 0, userCooldownMs = 0 } = trigger;
  const chosen = trigger.onCooldown || 'silent';
  // The reply option is offered for role triggers only. A stored 'reply' on another type is shown
  // as 'silent', so that the control has a matching option; the stored value stays until the
  // streamer picks another.
  const onCooldown = chosen === 'reply' && !isChat ? 'silent' : chosen;
  return (
    <>
      {isChat && (
        <Field label={t('Who can trigger it')} hintInline={permission === 'followers' && t(WHO_FOLLOWS)}>
          <SelectMenu
            size="md"
            value={permission || 'everyone'}
            onChange={next => set({ permission: next })}
            options={WHO.map(([value, label]) => ({ value, label: t(label) }))}
          />
        </Field>
      )}
      {byViewers && (
        <TagListInput
          format="string"
          label={t('Only these viewers (optional)')}
          hint={
            isChat &&
            t(
              'On YouTube, TikTok and Facebook, anyone can take these names. Where that could do harm, choose Twitch or Kick as the platform, or a role above.',
            )
          }
          placeholder={t('username')}
          emptyText={isChat ? t('Anyone allowed above.') : t('Anyone.')}
          value={user}
          onChange={next => set({ user: next })}
        />
      )}
      <DelayPicker label={t('Cooldown')} value={cooldownMs} onChange={ms => set({ cooldownMs: ms })} />
      {byViewers && (
        <DelayPicker
          label={t('Cooldown per viewer')}
          value={userCooldownMs}
          onChange={ms => set({ userCooldownMs: ms })}
        />
      )}
      <Field label={t('During a cooldown')}>
        <SegmentedControl
          value={onCooldown}
          onChange={next => set({ onCooldown: next })}
          options={[
            { value: 'silent', label: t('Ignore') },
            ...(isChat ? [{ value: 'reply', label: t('Reply in chat') }] : []),
            { value: 'drop', label: t('Ignore and log') },
          ]}
        />
      </Field>
      {onCooldown === 'reply' && (
        <TokenInput
          ariaLabel={t('Reply during a cooldown')}
          placeholder={viewerWords.t(WAIT_REPLY)}
          value={trigger.cooldownReplyText ?? ''}
          onChange={cooldownReplyText => set({ cooldownReplyText })}
        />
      )}
    </>
  );
}
