import { existsSync } from 'node:fs';
import { spoolFolder } from '../../../virtualPrinter/spool/spoolFolder';
import { printerObstacle } from '../calls/printing/printerObstacle';
import { driverNames, openPrinter, portNames, printerFacts } from '../calls/printing/spooler';
import type { Command } from '../command';

const PRINTER = 'Ostrel PDF';
const DRIVER = 'Microsoft Print To PDF';
/** Before the mark of its version. */
const PORT = 'OSTREL-';

const run: Command = () => {
  const spool = spoolFolder() ?? '';
  const printer = openPrinter(PRINTER);
  const isDriver = (name: string) => name.toLowerCase() === DRIVER.toLowerCase();
  const driver = driverNames().some(isDriver);
  const isComplete = () => {
    const facts = printerFacts(printer ?? 0);
    const isOurs = facts.port.startsWith(PORT);
    // Without its monitor, Windows has no such port.
    return isDriver(facts.driver) && isOurs && portNames().includes(facts.port) && existsSync(spool);
  };
  const obstacle = printerObstacle();
  const healthy = printer !== null && driver && !obstacle && isComplete();
  return { installed: printer !== null, healthy, driver, spool, obstacle };
};
export default run;
