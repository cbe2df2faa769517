import { Plus } from 'lucide-react';
import { useState } from 'react';
import { msg } from '#shared/msg.ts';
import type { CarrouselOverlay } from '#shared/settings/carrousel.ts';
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import { ImageButtonPicker, type Token, TokenInput, tellIfFull } from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { ConditionEditor } from './ConditionEditor.tsx';
import { TipMenu } from './TipMenu.tsx';
import { changeTip, swapTips, type TipLists, tipLists, withoutTip, withTip } from './tipLists.ts';
import { ALWAYS, tipWords } from './tips.ts';

const TOKENS: readonly Token[] = [
  { tok: 'streamTitle', desc: msg('Title of your stream') },
  { tok: 'streamGame', desc: msg('Game or category') },
  { tok: 'streamUptime', desc: msg('How long you have been live') },
  { tok: 'viewerCount', desc: msg('Viewers right now') },
  { tok: 'channel', desc: msg('Name of your channel') },
  { tok: 'nowPlaying.track', desc: msg('Song playing now') },
  { tok: 'nowPlaying.artist', desc: msg('Artist of that song') },
  { tok: 'ttsGroup', desc: msg('Who gets read aloud') },
  { tok: 'time', desc: msg('Time of day') },
  { tok: 'day', desc: msg('Day of the week') },
  { tok: 'date', desc: msg('Date') },
];

interface TipCardProps {
  lists: TipLists;
  index: number;
  isNew: boolean;
  onChange: (lists: TipLists) => void;
}

function TipCard({ lists, index, isNew, onChange }: TipCardProps) {
  const text = tipWords(lists.tips[index]!, viewerWords.t);
  const rule = lists.tipRules[index] ?? ALWAYS;

  return (
    <li className="sd-well sd-stack tip-card" data-off={!rule.enabled || undefined}>
      <div className="tip-head">
        <ImageButtonPicker
          size={36}
          title={t('Add a picture to this tip')}
          value={lists.tipImages[index]}
          onChange={address => onChange(changeTip(lists, 'tipImages', index, address))}
        />
        <TokenInput
          multiline
          autoFocus={isNew}
          tokens={TOKENS}
          ariaLabel={t('Tip text')}
          placeholder={t('Tip text. Type { to add your title, game and more')}
          value={text}
          onChange={typed => onChange(changeTip(lists, 'tips', index, typed.replace(/\r?\n/g, ' ')))}
        />
        <TipMenu
          isOn={rule.enabled}
          onToggle={() => onChange(changeTip(lists, 'tipRules', index, { ...rule, enabled: !rule.enabled }))}
          onUp={index > 0 ? () => onChange(swapTips(lists, index - 1)) : undefined}
          onDown={index < lists.tips.length - 1 ? () => onChange(swapTips(lists, index)) : undefined}
          onDelete={() => onChange(withoutTip(lists, index))}
        />
      </div>
      <ConditionEditor rule={rule} onChange={next => onChange(changeTip(lists, 'tipRules', index, next))} />
    </li>
  );
}

interface TipListProps {
  config: CarrouselOverlay;
  onChange: (lists: TipLists) => void;
}

/** The tips in their order, each with its picture and when it shows. */
export function TipList({ config, onChange }: TipListProps) {
  const [added, setAdded] = useState(-1);
  const lists = tipLists(config);

  function add() {
    if (tellIfFull(lists.tips, ARRAY_MAX_LEN)) return;
    setAdded(lists.tips.length);
    onChange(withTip(lists));
  }

  return (
    <>
      {lists.tips.length === 0 ? (
        <p className="sd-hint">{t('No tips yet. Add one below and it starts cycling in the carousel.')}</p>
      ) : (
        <ul className="sd-stack">
          {lists.tips.map((_, index) => (
            <TipCard key={index} lists={lists} index={index} isNew={index === added} onChange={onChange} />
          ))}
        </ul>
      )}
      <button type="button" className="ui-btn-secondary" onClick={add}>
        <Plus size={14} aria-hidden="true" />
        {t('Add tip')}
      </button>
    </>
  );
}
