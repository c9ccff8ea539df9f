import type { EngineFacts } from '../../shell';
import type { Session } from '../protocol/protocol';

const hexId = (id: number) => `0x${id.toString(16).padStart(4, '0')}`;

export async function engineFacts(browser: Session): Promise<EngineFacts> {
  const [{ product }, { gpu }] = await Promise.all([
    browser.send('Browser.getVersion'),
    browser.send('SystemInfo.getInfo'),
  ]);
  // The first is the one in use.
  const devices = gpu.devices.map(({ vendorId, deviceId, driverVendor, driverVersion }, rank) => {
    const driver = `${driverVendor} ${driverVersion}`.trim();
    return `fabricant ${hexId(vendorId)}, modèle ${hexId(deviceId)}${rank ? '' : ' (utilisée)'}${driver && `, pilote ${driver}`}`;
  });
  const { glRenderer, glVersion } = gpu.auxAttributes ?? {};
  return {
    product,
    devices,
    renderer: [glRenderer, glVersion].filter(Boolean).join(' · '),
    features: gpu.featureStatus ?? {},
  };
}
