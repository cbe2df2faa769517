export { ShieldModeCard } from './moderation/ShieldModeCard.tsx';
