// imprimante-changer: installs, repairs or removes the printer « Ostrel PDF ». It first asks Windows for the rights of
// an administrator, with which it starts itself once more.
//
// Not trusted: the folder in which this file lies, since any program of the user may change that, and the environment.
#include "printerSetUp.h"
#include <windows.h>
#include <shellapi.h>
#include <cstdio>
#include <cwchar>

/** Says that this process has been given the rights, and is not to ask for them again. */
static const wchar_t GIVEN[] = L"--avec-droits";

/** With the rights of one: most of the time, Windows keeps these from an administrator too. */
static bool isAdministrator() {
  BYTE group[SECURITY_MAX_SID_SIZE];
  DWORD size = sizeof group;
  BOOL isMember = FALSE;
  if (!CreateWellKnownSid(WinBuiltinAdministratorsSid, nullptr, group, &size) ||
      !CheckTokenMembership(nullptr, group, &isMember))
    return false;
  HANDLE token;
  TOKEN_ELEVATION rights = {};
  if (!isMember || !OpenProcessToken(GetCurrentProcess(), TOKEN_QUERY, &token)) return false;
  GetTokenInformation(token, TokenElevation, &rights, sizeof rights, &size);
  CloseHandle(token);
  return rights.TokenIsElevated;
}

/** Returns how it ended there. */
static DWORD askForRights(const wchar_t *action) {
  wchar_t file[MAX_PATH], folder[MAX_PATH], words[64], owner[32] = L"";
  const DWORD length = GetModuleFileNameW(nullptr, file, MAX_PATH);
  if (!length || length == MAX_PATH || !GetSystemDirectoryW(folder, MAX_PATH)) return FAILED;
  swprintf(words, ARRAYSIZE(words), L"--action %ls %ls", action, GIVEN);
  if (GetEnvironmentVariableW(L"OSTREL_OWNER", owner, ARRAYSIZE(owner)) >= ARRAYSIZE(owner)) *owner = 0;
  SHELLEXECUTEINFOW start = {};
  start.cbSize = sizeof start;
  start.fMask = SEE_MASK_NOCLOSEPROCESS | SEE_MASK_NOASYNC | SEE_MASK_FLAG_NO_UI;
  start.hwnd = (HWND)wcstoull(owner, nullptr, 10);
  start.lpVerb = L"runas";
  start.lpFile = file;
  start.lpParameters = words;
  start.lpDirectory = folder;
  start.nShow = SW_HIDE;
  const HMODULE shell = LoadLibraryExW(L"shell32.dll", nullptr, LOAD_LIBRARY_SEARCH_SYSTEM32);
  const auto execute = (decltype(&ShellExecuteExW))(void *)GetProcAddress(shell, "ShellExecuteExW");
  if (!execute(&start)) return GetLastError() == ERROR_CANCELLED ? REFUSED : NO_RIGHTS;
  DWORD code = FAILED;
  if (!start.hProcess) return code;
  WaitForSingleObject(start.hProcess, INFINITE);
  GetExitCodeProcess(start.hProcess, &code);
  return code;
}

/** The core reads an answer. An installer, which gives no output, has the exit code. */
static int answer(int code, const char *text, int exitCode) {
  const HANDLE output = GetStdHandle(STD_OUTPUT_HANDLE);
  const DWORD kind = GetFileType(output);
  DWORD written;
  const bool isRead =
      (kind == FILE_TYPE_PIPE || kind == FILE_TYPE_DISK) && WriteFile(output, text, strlen(text), &written, nullptr);
  return isRead ? code : exitCode;
}

int wmain(int count, wchar_t **words) {
  SetDefaultDllDirectories(LOAD_LIBRARY_SEARCH_SYSTEM32);
  SetDllDirectoryW(L"");

  const wchar_t *action = L"";
  bool isGiven = false;
  for (int at = 1; at < count; at++) {
    if (!wcscmp(words[at], L"--action") && at + 1 < count) action = words[++at];
    else if (!wcscmp(words[at], GIVEN)) isGiven = true;
  }
  const bool installs = !wcscmp(action, L"install");
  if (!installs && wcscmp(action, L"uninstall"))
    return answer(1, "{\"error\": \"Action inconnue.\"}", ERROR_INVALID_PARAMETER);

  DWORD outcome = installs ? obstacle() : DONE;
  if (outcome == DONE && isAdministrator()) outcome = installs ? installPrinter() : removePrinter();
  else if (outcome == DONE) outcome = isGiven ? NO_RIGHTS : askForRights(action);
  if (outcome == REFUSED) return answer(0, "{\"refused\": true}", outcome);
  char text[32];
  snprintf(text, sizeof text, "{\"exit\": %lu}", outcome);
  return answer(0, text, outcome);
}
