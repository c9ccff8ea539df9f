// Where prints lie, and whether that place can be trusted: the port writes there with the rights of the system, in a
// folder in which any user may create files and lay links.
#pragma once
#include <windows.h>
#include <aclapi.h>
#include <strsafe.h>

using Path = wchar_t[MAX_PATH];

/** The folder of this program's data for all users, with what is below it. False when it is not known. */
inline bool sharedPath(Path &path, const wchar_t *below) {
  // Not from the environment: a user may change his own, and a program with the rights of an administrator inherits it.
  Path folder, windows;
  DWORD size = sizeof folder;
  const DWORD asItStands = RRF_RT_REG_SZ | RRF_RT_REG_EXPAND_SZ | RRF_NOEXPAND;
  if (RegGetValueW(HKEY_LOCAL_MACHINE, L"SOFTWARE\\Microsoft\\Windows NT\\CurrentVersion\\ProfileList", L"ProgramData",
                   asItStands, nullptr, folder, &size))
    return false;
  const wchar_t drive[] = L"%SystemDrive%";
  const int length = ARRAYSIZE(drive) - 1;
  const bool isOnDrive = !_wcsnicmp(folder, drive, length);
  if (isOnDrive && !GetSystemWindowsDirectoryW(windows, MAX_PATH)) return false;
  return SUCCEEDED(StringCchPrintfW(path, MAX_PATH, L"%.*ls%ls\\Ostrel PDF%ls", isOnDrive ? 2 : 0, windows,
                                    isOnDrive ? folder + length : folder, below));
}

inline bool isAdministrator(PSID account) {
  // Wine's only account, as which trials run. On no Windows does anybody have this number.
  static const struct {
    BYTE revision, count, authority[6];
    DWORD parts[5];
  } trial = {1, 5, {0, 0, 0, 0, 0, 5}, {21, 0, 0, 0, 1000}};
  return IsWellKnownSid(account, WinLocalSystemSid) || IsWellKnownSid(account, WinBuiltinAdministratorsSid) ||
         EqualSid(account, (PSID)&trial);
}

/** Whether nobody but administrators can have made or changed it. */
inline bool isProtected(HANDLE folder) {
  const DWORD reading = FILE_GENERIC_READ | FILE_GENERIC_EXECUTE | GENERIC_READ | GENERIC_EXECUTE;
  PSID owner;
  PACL list;
  PSECURITY_DESCRIPTOR rights;
  if (GetSecurityInfo(folder, SE_FILE_OBJECT, OWNER_SECURITY_INFORMATION | DACL_SECURITY_INFORMATION, &owner, nullptr,
                      &list, nullptr, &rights))
    return false;
  // Without a list everybody may do everything.
  bool isSound = list && isAdministrator(owner);
  for (DWORD at = 0; isSound && at < list->AceCount; at++) {
    ACCESS_ALLOWED_ACE *entry;
    isSound = GetAce(list, at, (void **)&entry) && (entry->Header.AceType == ACCESS_DENIED_ACE_TYPE ||
                                                    (entry->Header.AceType == ACCESS_ALLOWED_ACE_TYPE &&
                                                     (!(entry->Mask & ~reading) || isAdministrator(&entry->SidStart))));
  }
  LocalFree(rights);
  return isSound;
}

/**
 * Opens the folder to look at it. Fails for a link, and for what a user may have made: nobody but administrators can
 * put another one in the place of what passes.
 */
inline HANDLE openFolder(const wchar_t *path) {
  // With the right to list it, whoever has it open could keep everybody from printing.
  const HANDLE folder = CreateFileW(path, FILE_READ_ATTRIBUTES | READ_CONTROL, FILE_SHARE_READ | FILE_SHARE_WRITE,
                                    nullptr, OPEN_EXISTING, FILE_FLAG_BACKUP_SEMANTICS | FILE_FLAG_OPEN_REPARSE_POINT,
                                    nullptr);
  if (folder == INVALID_HANDLE_VALUE) return folder;
  BY_HANDLE_FILE_INFORMATION facts;
  const DWORD kind = FILE_ATTRIBUTE_DIRECTORY | FILE_ATTRIBUTE_REPARSE_POINT;
  if (GetFileInformationByHandle(folder, &facts) && (facts.dwFileAttributes & kind) == FILE_ATTRIBUTE_DIRECTORY &&
      isProtected(folder))
    return folder;
  CloseHandle(folder);
  SetLastError(ERROR_ACCESS_DENIED);
  return INVALID_HANDLE_VALUE;
}
