import '../../overlay/page.css';
import { AlertBox } from './box/AlertBox.tsx';

/** Follows, subs, gifts and tips, in OBS. */
export default function AlertBoxOverlay() {
  return (
    <div className="overlay-page">
      <AlertBox />
    </div>
  );
}
