import { useEffect, useState } from 'react';
import { Picture } from '../../components/controls/images.tsx';
import { fetchFile } from '../../services/fileAddresses.ts';

/**
 * An address of its own for a picture. All that share one share its clock: a GIF that plays once would stand still from
 * the second time on.
 */
function useOwnAddress(src: string) {
  const [address, setAddress] = useState('');
  useEffect(() => {
    let isWanted = true;
    let own = '';
    async function find() {
      try {
        const answer = await fetchFile(src, 'image');
        const picture = await answer.blob();
        if (isWanted) own = URL.createObjectURL(picture);
      } catch {
        // Other websites may show their pictures here, and not let them be read.
      }
      if (isWanted) setAddress(own || src);
    }
    void find();
    return () => {
      isWanted = false;
      URL.revokeObjectURL(own);
    };
  }, [src]);
  return address;
}

/** A picture that begins with its first frame each time it is drawn. Its room is there before it is. */
export function FreshPicture({ src, className }: { src: string; className: string }) {
  const address = useOwnAddress(src);
  return address ? <Picture className={className} src={address} /> : <span className={className} />;
}
