import { msg } from '#shared/msg.ts';
import type { PageRecord } from '../../components/nav/record.ts';

const protection: PageRecord = {
  key: 'sendaroProtection',
  icon: 'shield',
  label: msg('Disconnect protection'),
  railLabel: msg('Protection'),
  keywords: 'brb be right back screen drop disconnect internet hold backup clip reconnect relay simulcast',
  load: () => import('./protection/ProtectionPage.tsx'),
  sections: [msg('Your BRB screen'), msg('Your clips'), msg("How it's been working")],
};

export default [protection];
