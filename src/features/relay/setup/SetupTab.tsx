/*
 * Shows the setup page for someone who has set up before, without a close action.
 */
import SetupPage from './SetupPage.tsx';

export default function SetupTab() {
  return <SetupPage change />;
}
