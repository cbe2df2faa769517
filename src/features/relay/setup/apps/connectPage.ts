import type { RelayState } from '../../state/useRelay.ts';
import { wasCheckBegun } from '../connected.ts';
import type { Part } from '../useParts.ts';

/** A page of the cloud's guide on which a phone, or a program other than OBS, is connected. */
export interface ConnectPageProps {
  relay: RelayState;
  isConnected: boolean;
  onPart: (part: Part) => void;
  onBack: () => void;
  onNext: (options?: { skipped: boolean }) => void;
}

/** Whoever has come that far begins with the test. */
export const firstPart = ({ relay: { status }, isConnected }: ConnectPageProps): Part | 0 =>
  isConnected || (status && wasCheckBegun(status, true)) ? 3 : 0;
