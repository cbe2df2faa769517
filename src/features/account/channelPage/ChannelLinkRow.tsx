/*
 * Draws one editable channel link: a platform menu, an address field and a remove button. It keeps
 * no state of its own; each change goes up with the row's index, and the parent rebuilds its list.
 * Typing an address can also switch the platform, while picking a platform leaves the address as
 * typed.
 */
import { Trash2 } from 'lucide-react';
import { IconButton, SelectMenu } from '../../../components/controls/index.ts';
import { PlatformMark } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { type ChannelLink, type LinkPlatform, platformOfAddress } from './rules.ts';

interface ChannelLinkRowProps {
  link: ChannelLink;
  index: number;
  platforms: readonly LinkPlatform[];
  /**
   * Takes the whole link, not a patch, because the parent swaps the element at that index for it.
   */
  onChange: (index: number, link: ChannelLink) => void;
  onRemove: (index: number) => void;
}

export function ChannelLinkRow({ link, index, platforms, onChange, onRemove }: ChannelLinkRowProps) {
  const n = index + 1;
  // A pasted address tells where it leads, whatever the menu says.
  const typed = (url: string) =>
    onChange(index, { platform: platformOfAddress(url, platforms) ?? link.platform, url });
  // Undefined for a platform that isn't in the list and empty for one without a site; either way
  // the placeholder is the plain word for an address.
  const host = platforms.find(({ id }) => id === link.platform)?.host;
  return (
    <li className="page-link">
      <SelectMenu
        size="md"
        ariaLabel={t('Platform of link {n}', { n })}
        value={link.platform}
        options={platforms.map(({ id, label }) => ({
          value: id,
          label,
          icon: <PlatformMark platform={id} label={label} size={20} />,
        }))}
        onChange={platform => onChange(index, { ...link, platform })}
      />
      <input
        className="ui-input"
        spellCheck={false}
        aria-label={t('Address of link {n}', { n })}
        placeholder={host ? `${host}/${t('yourname')}` : t('Address')}
        value={link.url}
        onChange={({ target }) => typed(target.value)}
      />
      <IconButton
        icon={Trash2}
        title={t('Remove')}
        ariaLabel={t('Remove link {n}', { n })}
        onClick={() => onRemove(index)}
      />
    </li>
  );
}
