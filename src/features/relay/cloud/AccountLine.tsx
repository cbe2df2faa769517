/*
 * Shows the signed-in account and its site in one line, with a button that signs out and stays
 * disabled meanwhile.
 */
import { useState } from 'react';
import type { CloudStatus } from '#shared/contract/cloud.ts';
import { fillSlots } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';
import { askCloudLink, signOutOfCloud } from '../../account/index.ts';
import { Private } from '../../streamerMode/index.ts';

/**
 * An address that can't be parsed gives null here rather than an exception, and is then shown
 * whole.
 */
const hostOf = (address: string) => URL.parse(address)?.host ?? address;

/** Which account the cloud sends for, with the way out. */
export function AccountLine({ link }: { link: CloudStatus }) {
  const [isLeaving, setLeaving] = useState(false);
  async function leave() {
    setLeaving(true);
    // When signing out fails, the link is asked for again in its place, and the button is freed
    // once that has answered.
    await signOutOfCloud().catch(askCloudLink);
    setLeaving(false);
  }
  return (
    <p className="sd-hint relay-between">
      <span>
        {fillSlots(t('Signed in as {x} on {site}'), {
          x: (
            <b>
              <Private detail="email" value={link.email} />
            </b>
          ),
          site: hostOf(link.url),
        })}
      </span>
      <button type="button" className="sd-link" disabled={isLeaving} onClick={leave}>
        {isLeaving ? t('Signing out…') : t('Sign out')}
      </button>
    </p>
  );
}
