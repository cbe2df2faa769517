/*
 * Draws one chat row for any style that has a design record. The record decides whether there is a
 * picture, which parts the name has and where it stands. Classes, inline variables and a data
 * attribute hand the style's id, the row's state and the viewer's own colour and tilt to the style
 * sheets. The name is built once as a head and then placed above the box or inside it.
 */
import './sheets.ts';
import { useState } from 'react';
import { nameHash } from '#shared/nameColor.ts';
import { ChatAvatar } from '../message/Avatar.tsx';
import { EmoteRow } from '../message/emotes.tsx';
import { platformLook, platformVars } from '../message/platforms.tsx';
import type { RowParts } from '../message/row.ts';
import { keepJoined } from '../message/text.ts';
import { AVATAR_GAP, MOST_GROUPED, type RowDesign } from './styles.ts';

/** A colour and a tilt that a viewer keeps on every row. */
function personalVars(user: string, tones: readonly string[]) {
  // Depends on the name alone, so nothing has to be stored; two viewers can share a tone.
  const hash = nameHash(user);
  // From 0.6 to 1.6 degrees, to either side. A hash of 13 gives 0.6 + 3 * 0.25 = 1.35 and has the
  // bit for 8 set, so it stays positive; a hash of 5 gives -0.6.
  const tilt = (0.6 + (hash % 5) * 0.25) * (hash & 8 ? 1 : -1);
  return { '--tone': tones[hash % tones.length], '--r': `${tilt}deg` };
}

/**
 * The space is a bottom margin, so it depends on the row that follows. Before a grouped row, a
 * groupedSpacing of 10 is cut to 4, while 2 stays 2.
 */
const rowBottomSpacing = (
  { groupedSpacing, messageSpacing }: RowParts['settings'],
  isNextGrouped: boolean,
) => (isNextGrouped ? Math.min(groupedSpacing, MOST_GROUPED) : messageSpacing);

interface StyledRowProps extends RowParts {
  id: string;
  design: RowDesign;
}

/** Draws a row of any style: the record says what stands where, the style's sheet how it looks and moves. */
export function StyledRow({ id, design, ...row }: StyledRowProps) {
  const { message, settings, isGrouped, isFresh, emotes } = row;
  const { user, platform, sourceChannelName: channel } = message;
  const { avatar, name, tones } = design;
  // A row also gets its name when the one above leaves. That is no entrance.
  const [isFirst] = useState(!isGrouped);

  const classes = [
    'chat-row cs-look',
    `cs-${id}`,
    isFresh && 'cs-fresh',
    isGrouped && 'cs-grouped',
    emotes && 'cs-emote-row',
  ];
  // The keys are needed because head puts the chosen parts into an array.
  const parts = {
    dot: <i key="dot" className="cs-dot" />,
    name: (
      <bdi key="name" className="cs-name" style={keepJoined(user)}>
        {user}
        {channel && <small style={keepJoined(channel)}> · {channel}</small>}
      </bdi>
    ),
    platform: (
      <span key="platform" className="cs-plat" lang="en">
        {platformLook(platform).name}
      </span>
    ),
  };
  // False for a grouped row, which React renders as nothing. The parts follow the order in the
  // design, not the one above.
  const head = !isGrouped && <span className="cs-head">{name.parts.map(part => parts[part])}</span>;

  // The picture needs both an avatar in the design and the showLeftIcon setting. On a grouped row
  // 'nothing' drops it, while 'gap' still renders it and the cs-grouped class tells the sheet.
  return (
    <div
      lang={row.lang}
      className={classes.filter(Boolean).join(' ')}
      data-first={(isFresh && isFirst) || undefined}
      style={{
        fontSize: settings.fontSize,
        gap: `${AVATAR_GAP}em`,
        marginBottom: rowBottomSpacing(settings, row.isNextGrouped),
        ...platformVars(platform),
        ...(tones && personalVars(user, tones)),
      }}
    >
      {avatar && settings.showLeftIcon && !(isGrouped && avatar.whenGrouped === 'nothing') && (
        <span className="cs-av">
          <ChatAvatar
            user={user}
            role={message.role}
            size={Math.round(settings.fontSize * avatar.size)}
            preferRoleIcon={settings.preferRoleIcon}
            background={settings.roleIconBg}
            src={message.avatarUrl}
          />
        </span>
      )}
      <div className="cs-col">
        {name.at === 'above' && head}
        <div className="cs-box">
          {name.at !== 'above' && head}
          <span className="cs-text">{emotes ? <EmoteRow emotes={emotes} /> : row.body}</span>
        </div>
      </div>
    </div>
  );
}
