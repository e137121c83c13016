interface Browser {
  userAgent: string;
  maxTouchPoints: number;
}

/** The system of the phone or tablet; nothing on other machines. */
export function getMobileOperatingSystem({
  userAgent,
  maxTouchPoints,
}: Browser = navigator): 'Android' | 'iOS' | undefined {
  if (/android/i.test(userAgent)) return 'Android';
  // Tablets present themselves as desktops, which have no touch screen.
  const isApple = /iPad|iPhone|iPod/.test(userAgent) || (userAgent.includes('Mac OS X') && maxTouchPoints > 1);
  // Internet Explorer claimed to be a phone of every make.
  return isApple && !('MSStream' in globalThis) ? 'iOS' : undefined;
}
