export type JournalLevel = 'INFO' | 'AVERT' | 'ERREUR';

export function note(_level: JournalLevel, _category: string, _message: string, _detail?: string) {}
