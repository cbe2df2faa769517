/*
 * Holds the extra gates on who is read, behind a button that shows how many are on. One row sets
 * minimum chats and follow days and can reset the chat counts on the server; the other limits
 * reading to a list of names. Their values live in two objects of cfg, voiceGate and users, and
 * each has its own helper that merges a patch and saves it through writeCfg. Whether the section
 * is expanded is local state and isn't saved.
 */
import { ChevronDown, Clock, ListChecks } from 'lucide-react';
import { useState } from 'react';
import { ConfirmButton, Notice, onOff, SwitchRow } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { postJson } from '../../../services/api.ts';
import { type Speech, useSpeech } from '../useSpeech.ts';
import { ExpandableRow, InlineNumber } from './parts.tsx';
import { UsernameList } from './UsernameList.tsx';

/** Gates that hold whatever the audience is. */
export function MoreWays() {
  const { cfg, writeCfg } = useSpeech();
  const { voiceGate, users } = cfg;
  // Merges into the current voiceGate so that its other fields, such as the muted users edited
  // elsewhere, stay in the object being written.
  const changeGate = (patch: Partial<Speech['voiceGate']>) =>
    writeCfg({ voiceGate: { ...voiceGate, ...patch } });
  // Same for users: changing the allowlist must not drop the denylist that sits beside it.
  const changeUsers = (patch: Partial<Speech['users']>) => writeCfg({ users: { ...users, ...patch } });
  // Either number above 0 switches this gate on, and 0 turns that one rule off.
  const needsTime = voiceGate.minSessionChats > 0 || voiceGate.minFollowDays > 0;
  // Ranges from 0 to 2, because the chat count and follow age share a row and count as one. With 3
  // chats, 7 days and the list off, it is 1.
  const count = Number(needsTime) + Number(users.allowListMode);
  // The count matters for the first render alone: active gates start out visible, but turning the
  // last one off later doesn't fold the section away while someone is working in it.
  const [open, setOpen] = useState(count > 0);

  // The allowlist can be filled in while its switch is off. Once the switch is on, an empty list
  // brings a warning, as it then lets nobody through.
  return (
    <div>
      <button
        type="button"
        className="ui-btn-ghost ui-btn-sm more-ways"
        aria-expanded={open}
        onClick={() => setOpen(!open)}
      >
        {t('More ways to choose who gets read')}
        {count > 0 && <span>{tp(count, '({n} on)', '({n} on)', { n: count })}</span>}
        <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
      </button>
      <Collapse show={open} gap={8} className="expandables">
        <ExpandableRow
          icon={Clock}
          title={t("Only chatters who've been around")}
          note={t('They must chat a few times or have followed a while first')}
          status={onOff(needsTime)}
          isSet={needsTime}
        >
          <InlineNumber
            sentence={t("Skip people until they've chatted {x} times this stream")}
            value={voiceGate.minSessionChats}
            onChange={minSessionChats => changeGate({ minSessionChats })}
          />
          <InlineNumber
            sentence={t('Skip people who followed less than {x} days ago (Twitch)')}
            value={voiceGate.minFollowDays}
            onChange={minFollowDays => changeGate({ minFollowDays })}
          />
          <p className="sd-hint">{t('0 turns a rule off.')}</p>
          <ConfirmButton
            className="ui-btn-secondary ui-btn-sm"
            title={t('Everyone starts again at 0 chats this stream')}
            confirmTitle={t('Click again to reset all session counters')}
            confirmContent={t('Click again to reset')}
            onConfirm={() => postJson('POST /api/native-tts/reset-gate')}
          >
            {t('Start the chat counts again')}
          </ConfirmButton>
        </ExpandableRow>
        <ExpandableRow
          icon={ListChecks}
          title={t('Only people on a list')}
          note={t('Everyone else is skipped')}
          status={onOff(users.allowListMode)}
          isSet={users.allowListMode}
        >
          <SwitchRow
            label={t('Only read the people on this list')}
            checked={users.allowListMode}
            onChange={allowListMode => changeUsers({ allowListMode })}
          />
          {users.allowListMode && users.allowList.length === 0 && (
            <Notice tone="warning">{t('The list is empty, so nobody is read. Add a name below.')}</Notice>
          )}
          <UsernameList
            label={t('Username to add to the allowlist')}
            emptyText={t('No one on the list yet.')}
            canPaste
            names={users.allowList}
            onChange={allowList => changeUsers({ allowList })}
          />
        </ExpandableRow>
      </Collapse>
    </div>
  );
}
