/*
 * Offers four expandable rows for muting, blocking, replacing words and slowing people down, each
 * with a short status that can be read while closed. The settings come from two places: mutes, the
 * denylist and the older cooldown live in cfg and are saved with writeCfg, while the rest are chat
 * rules saved with patchAll. MoreControls reads the Twitch rules once and passes them to the three
 * rows that need them.
 */
import { Ban, Hourglass, Replace, VolumeX } from 'lucide-react';
import { TagListInput } from '../../../components/controls/index.ts';
import { comma, t, tp } from '../../../i18n/index.ts';
import { useSpeech } from '../useSpeech.ts';
import { listed, type Rules } from './cleanup.ts';
import { ExpandableRow, InlineNumber, StepCard } from './parts.tsx';
import { UsernameList } from './UsernameList.tsx';

/**
 * Both helpers leave the number out of the singular text, so callers handle 0 themselves with
 * their own wording.
 */
const people = (count: number) => tp(count, '1 person', '{count} people');
const words = (count: number) => tp(count, '1 word', '{count} words');

function Muted() {
  const { cfg, writeCfg } = useSpeech();
  // Mutes sit in voiceGate beside other gates, which is why onChange spreads the whole object and
  // replaces just this list.
  const { mutedUsers } = cfg.voiceGate;
  return (
    <ExpandableRow
      icon={VolumeX}
      title={t('Muted for this stream')}
      note={t("Their chat still shows, it just isn't read")}
      status={mutedUsers.length > 0 ? people(mutedUsers.length) : t('Nobody')}
      isSet={mutedUsers.length > 0}
    >
      <UsernameList
        label={t('Username to mute')}
        emptyText={t('Nobody is muted. Type a name to stop their messages being read.')}
        names={mutedUsers}
        onChange={names => writeCfg({ voiceGate: { ...cfg.voiceGate, mutedUsers: names } })}
      />
    </ExpandableRow>
  );
}

function Blocked({ rules }: { rules: Rules }) {
  // Two separate stores meet in this row: blockedUsers and blockedWords belong to the chat rules,
  // denyList to cfg.users.
  const { cfg, writeCfg, patchAll } = useSpeech();
  const { denyList } = cfg.users;
  const { blockedUsers, blockedWords } = rules;
  // People are the sum of both lists, so a name on each of them counts twice.
  const counts = {
    people: listed(blockedUsers).length + denyList.length,
    words: listed(blockedWords).length,
  };
  // Zero counts turn into false and are filtered out. Two blocked users, one denylist name and no
  // words leave a single entry for 3 people, and an empty array both reads None and marks the row
  // as unset.
  const status = [counts.people > 0 && people(counts.people), counts.words > 0 && words(counts.words)].filter(
    Boolean,
  );
  return (
    <ExpandableRow
      icon={Ban}
      title={t('Blocked words and people')}
      note={t('Never read these words or these people')}
      status={status.join(comma()) || t('None')}
      isSet={status.length > 0}
    >
      <TagListInput
        label={t('People')}
        format="string"
        value={blockedUsers}
        placeholder={t('nightbot')}
        addLabel={t('Add')}
        emptyText={t('Nobody blocked yet.')}
        onChange={value => patchAll({ blockedUsers: value })}
      />
      <p className="sd-hint">{t('Good for bots like Nightbot. Write kick:ann to mean only Ann on Kick.')}</p>
      <TagListInput
        label={t('Words')}
        format="string"
        value={blockedWords}
        placeholder={t('slur or spam phrase')}
        addLabel={t('Add')}
        emptyText={t('No words blocked yet.')}
        onChange={value => patchAll({ blockedWords: value })}
      />
      <p className="sd-hint">{t('A message with any of these, even inside a longer word, is skipped.')}</p>
      <div>
        <b className="ui-label">{t('Never read, even with !voice')}</b>
        <p className="sd-hint">{t('For lasting bans without banning them from your channel.')}</p>
      </div>
      <UsernameList
        label={t('Username to add to the denylist')}
        emptyText={t('No one on this list yet.')}
        canPaste
        names={denyList}
        onChange={names => writeCfg({ users: { ...cfg.users, denyList: names } })}
      />
    </ExpandableRow>
  );
}

function Replaced({ rules }: { rules: Rules }) {
  const { patchAll } = useSpeech();
  // Counts entries with something before the equals sign, plain or full-width. In lol=laugh the
  // sign is at 3, so it counts; a line starting with the sign gives 0 and one without it gives -1,
  // so neither does. Half-typed lines thus stay in the textarea without raising the number.
  const count = listed(rules.replacements).filter(item => item.search(/[=＝]/) > 0).length;
  return (
    <ExpandableRow
      icon={Replace}
      title={t('Say words differently')}
      note={t('Read lol as laugh out loud, and so on')}
      status={count > 0 ? words(count) : t('None')}
      isSet={count > 0}
    >
      <label className="sd-field">
        <span className="sd-hint">{t('One per line: the word, =, then what to say. Whole words only.')}</span>
        <textarea
          className="ui-input"
          rows={4}
          placeholder={[t('lol=laugh out loud'), t('brb=be right back'), t('omg=oh my gosh')].join('\n')}
          value={rules.replacements ?? ''}
          onChange={({ target }) => patchAll({ replacements: target.value })}
        />
      </label>
    </ExpandableRow>
  );
}

function Cooldown({ rules }: { rules: Rules }) {
  const { cfg, writeCfg, patchAll } = useSpeech();
  // Older settings had one for all chats, which still holds.
  const { perUserCooldownSec: older } = cfg.voiceGate;
  // The longer wait applies: 5 seconds in the rules and 30 in the older setting show as 30. Both
  // must be 0 for the row to say there is no wait.
  const seconds = Math.max(rules.userCooldownSec ?? 0, older);
  return (
    <ExpandableRow
      icon={Hourglass}
      title={t('Slow down chatty people')}
      note={t('How long before the same person is read again')}
      status={seconds > 0 ? t('{n} sec', { n: seconds }) : t('No wait')}
      isSet={seconds > 0}
    >
      <InlineNumber
        sentence={t('Wait {x} seconds before reading the same person again')}
        max={3600}
        value={seconds}
        onChange={userCooldownSec => {
          // The new value goes into the chat rules first, then the older one is set to 0.
          patchAll({ userCooldownSec });
          // Without this, lowering a wait of 30 to 10 would have no visible effect, since the
          // maximum above would still pick the older 30. The write is skipped once the older value
          // is 0.
          if (older > 0) writeCfg({ voiceGate: { ...cfg.voiceGate, perUserCooldownSec: 0 } });
        }}
      />
      <p className="sd-hint">{t('0 means no wait. Cheers and big gifts still get read.')}</p>
    </ExpandableRow>
  );
}

export function MoreControls() {
  const { tts } = useSpeech();
  // Twitch's rules stand in for every chat here; if it has none saved, the rows start from an
  // empty object and show their unset texts.
  const rules: Rules = tts.twitch ?? {};
  return (
    <StepCard title={t('More controls')} note={t("For when someone's being a pain, or a word sounds wrong.")}>
      <div className="expandables">
        <Muted />
        <Blocked rules={rules} />
        <Replaced rules={rules} />
        <Cooldown rules={rules} />
      </div>
    </StepCard>
  );
}
