import type { ComponentPropsWithRef } from 'react';
import { isInsideApp, sitePageUrl } from '../../services/siteApi.ts';
import { navigate, siteAddress } from './navigation.ts';

interface SiteLinkProps extends Omit<ComponentPropsWithRef<'a'>, 'href'> {
  /** A path of the service's website. */
  to: string;
}

/** The browser itself scrolls to an anchor of the page it shows. */
function isAnchorHere(to: string) {
  const { pathname, search, hash } = new URL(to, location.href);
  return hash !== '' && pathname + search === location.pathname + location.search;
}

/** Opens in the browser from inside the app; on the website itself it moves within the page. */
export function SiteLink({ to, onClick, children, ...rest }: SiteLinkProps) {
  if (isInsideApp()) {
    return (
      <a {...rest} href={sitePageUrl(to)} target="_blank" rel="noopener noreferrer" onClick={onClick}>
        {children}
      </a>
    );
  }
  return (
    <a
      {...rest}
      href={siteAddress(to)}
      onClick={event => {
        onClick?.(event);
        const modified = event.metaKey || event.ctrlKey || event.shiftKey || event.altKey;
        if (event.defaultPrevented || event.button !== 0 || modified || rest.target) return;
        if (isAnchorHere(to)) return;
        event.preventDefault();
        navigate(to);
      }}
    >
      {children}
    </a>
  );
}
