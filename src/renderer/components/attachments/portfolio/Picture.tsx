/*
 * Shows a blob through an object URL, which is revoked when the image changes or the picture goes,
 * as it would hold the blob in memory otherwise.
 */
import { useEffect, useState } from 'react';

export function Picture({ image, alt }: { image: Blob; alt: string }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    const address = URL.createObjectURL(image);
    setAddress(address);
    return () => URL.revokeObjectURL(address);
  }, [image]);
  return address && <img src={address} alt={alt} />;
}
