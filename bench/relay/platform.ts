import { startPlatform } from '../../test/services/platform.ts';

/** In a process of its own: what a platform does costs the app nothing. */
const { server, state } = await startPlatform();
process.send?.({ server, key: state.key });
process.on('disconnect', () => process.exit());
