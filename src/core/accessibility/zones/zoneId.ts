let idsGiven = 0;

export function newZoneId() {
  idsGiven += 1;
  return `z${Date.now().toString(36)}${idsGiven.toString(36)}`;
}
