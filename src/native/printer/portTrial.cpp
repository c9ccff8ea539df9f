// Plays the spooler for the tests of the port, with what a real one hardly shows: a full disk, a cancelled job, a link
// in the way. The library is the installed one; what it calls is replaced. Each argument is a case, and answered with a
// line of JSON.
#include <windows.h>
#include <aclapi.h>
#include <sddl.h>
#include <winspool.h>
#include <winsplp.h>
#include <cstdio>
#include <cwchar>
#include <string>
using std::string, std::wstring;

static const wstring SPOOL = L"C:\\ProgramData\\Ostrel PDF\\Spool";

static wstring played;
static bool plays(const wchar_t *name) { return played == name; }

/** Printers that are still open, and jobs of which the queue doesn’t know yet that they are over. */
static int printers, jobs;
static wstring rights;
/** Whether the user's rights counted while the file was made. */
static bool asUser;

static bool hasToken() {
  HANDLE token;
  return OpenThreadToken(GetCurrentThread(), TOKEN_QUERY, TRUE, &token) && CloseHandle(token);
}

static BOOL WINAPI openPrinter(LPWSTR, LPHANDLE printer, LPPRINTER_DEFAULTSW) {
  return *printer = (HANDLE)1, ++printers;
}
static BOOL WINAPI closePrinter(HANDLE) { return printers--, TRUE; }
static BOOL WINAPI setJob(HANDLE, DWORD, DWORD, LPBYTE, DWORD order) {
  return jobs -= order == JOB_CONTROL_SENT_TO_PRINTER, TRUE;
}
static BOOL WINAPI getJob(HANDLE, DWORD, DWORD, LPBYTE room, DWORD, LPDWORD) {
  static wchar_t user[99];
  DWORD length = ARRAYSIZE(user);
  GetUserNameW(user, &length);
  auto &job = *(JOB_INFO_1W *)room = {};
  job.pUserName = user;
  job.Status = JOB_STATUS_PRINTING | (plays(L"cancelled") ? JOB_STATUS_DELETING : 0);
  return TRUE;
}
static HANDLE WINAPI createFile(LPCWSTR path, DWORD access, DWORD share, LPSECURITY_ATTRIBUTES security, DWORD how,
                                DWORD flags, HANDLE like) {
  wchar_t *text;
  if (security && ConvertSecurityDescriptorToStringSecurityDescriptorW(
                      security->lpSecurityDescriptor, SDDL_REVISION_1,
                      OWNER_SECURITY_INFORMATION | DACL_SECURITY_INFORMATION, &text, nullptr)) {
    rights = text;
    LocalFree(text);
    asUser = hasToken();
  }
  return CreateFileW(path, access, share, security, how, flags, like);
}
static BOOL WINAPI writeFile(HANDLE file, LPCVOID bytes, DWORD size, LPDWORD written, LPOVERLAPPED place) {
  // A disk that is nearly full takes a part, and the rest once there is room.
  static bool isFull;
  isFull = plays(L"full") && !isFull;
  return WriteFile(file, bytes, isFull ? size / 2 : size, written, place);
}
static BOOL WINAPI fileFacts(HANDLE file, LPBY_HANDLE_FILE_INFORMATION facts) {
  const BOOL done = GetFileInformationByHandle(file, facts);
  if (plays(L"link")) facts->dwFileAttributes |= FILE_ATTRIBUTE_REPARSE_POINT;
  return done;
}
static BOOL WINAPI tokenFacts(HANDLE token, TOKEN_INFORMATION_CLASS which, LPVOID room, DWORD size, PDWORD needed) {
  if (!plays(L"service")) return GetTokenInformation(token, which, room, size, needed);
  auto &user = *(TOKEN_USER *)room;
  user.User.Sid = &user + 1;
  DWORD left = size - sizeof user;
  return CreateWellKnownSid(WinLocalSystemSid, nullptr, user.User.Sid, &left);
}

/** Has the library call another function in place of one of Windows. */
static void replace(HMODULE library, const string &name, void *by) {
  const auto base = (BYTE *)library;
  const auto head = (IMAGE_NT_HEADERS *)(base + ((IMAGE_DOS_HEADER *)base)->e_lfanew);
  const auto place = head->OptionalHeader.DataDirectory[IMAGE_DIRECTORY_ENTRY_IMPORT].VirtualAddress;
  for (auto from = (IMAGE_IMPORT_DESCRIPTOR *)(base + place); from->Name; from++) {
    const auto names = (IMAGE_THUNK_DATA *)(base + from->OriginalFirstThunk);
    const auto calls = (void **)(base + from->FirstThunk);
    for (int at = 0; names[at].u1.AddressOfData; at++) {
      if (name != ((IMAGE_IMPORT_BY_NAME *)(base + names[at].u1.AddressOfData))->Name) continue;
      DWORD before;
      VirtualProtect(calls + at, sizeof *calls, PAGE_READWRITE, &before);
      calls[at] = by;
      return;
    }
  }
  printf("The library doesn’t call %s.\n", name.c_str());
  exit(1);
}

/** Takes the files out of the spool folder. */
static string takeFiles() {
  string names;
  WIN32_FIND_DATAW found;
  const HANDLE search = FindFirstFileW((SPOOL + L"\\impression*").c_str(), &found);
  if (search == INVALID_HANDLE_VALUE) return names;
  do {
    char name[MAX_PATH];
    snprintf(name, sizeof name, "%s%ls", names.empty() ? "" : " ", found.cFileName);
    names += name;
    DeleteFileW((SPOOL + L"\\" + found.cFileName).c_str());
  } while (FindNextFileW(search, &found));
  FindClose(search);
  return names;
}

/** Anybody may write there now, or only the system again. */
static void open(bool toAll) {
  PSECURITY_DESCRIPTOR rights;
  const auto text =
      toAll ? L"D:P(A;;FA;;;SY)(A;;FA;;;BA)(A;;FA;;;WD)" : L"D:P(A;;FA;;;SY)(A;;FA;;;BA)(A;;0x1200a9;;;WD)";
  ConvertStringSecurityDescriptorToSecurityDescriptorW(text, SDDL_REVISION_1, &rights, nullptr);
  SetFileSecurityW(SPOOL.c_str(), DACL_SECURITY_INFORMATION, rights);
  LocalFree(rights);
}

/** How many handles are open. Wine doesn't count them itself. */
static int openHandles() {
  int found = 0;
  DWORD flags;
  for (DWORD_PTR handle = 4; handle < 4 * 2000; handle += 4) found += GetHandleInformation((HANDLE)handle, &flags);
  return found;
}

/** Anybody may open the monitor and order something, but only an administrator may add the port. */
static bool addsPort(const MONITOR2 &monitor, wstring name) {
  const auto add = [&](ACCESS_MASK access) {
    HANDLE xcv;
    DWORD needed;
    monitor.pfnXcvOpenPort(nullptr, nullptr, access, &xcv);
    return monitor.pfnXcvDataPort(xcv, L"AddPort", (BYTE *)name.c_str(), (name.size() + 1) * sizeof(wchar_t), nullptr,
                                  0, &needed);
  };
  return !add(SERVER_ACCESS_ADMINISTER) && add(SERVER_ACCESS_ENUMERATE) == ERROR_ACCESS_DENIED;
}

/** The spooler asks one monitor after the other, and makes one table of the rows of all. */
static bool listsPorts(const MONITOR2 &monitor) {
  alignas(PORT_INFO_2W) BYTE room[999];
  DWORD size = sizeof room, needed, count;
  const auto rows = (PORT_INFO_2W *)room;
  for (int at = 0; at < 2; at++, size -= needed)
    if (!monitor.pfnEnumPorts(nullptr, nullptr, 2, (BYTE *)(rows + at), size, &needed, &count) || count != 1)
      return false;
  return !wcsncmp(rows[0].pPortName, L"OSTREL-", 7) && !wcscmp(rows[0].pPortName, rows[1].pPortName) &&
         !wcsncmp(rows[0].pMonitorName, L"Ostrel PDF ", 11) && !wcscmp(rows[0].pMonitorName, rows[1].pMonitorName) &&
         addsPort(monitor, rows[0].pPortName);
}

int wmain(int count, wchar_t **words) {
  WIN32_FIND_DATAW found;
  if (FindFirstFileW(L"C:\\windows\\system32\\ostrel-port-*.dll", &found) == INVALID_HANDLE_VALUE) return 1;
  const HMODULE library = LoadLibraryW(found.cFileName);
  replace(library, "OpenPrinterW", (void *)openPrinter);
  replace(library, "ClosePrinter", (void *)closePrinter);
  replace(library, "GetJobW", (void *)getJob);
  replace(library, "SetJobW", (void *)setJob);
  replace(library, "CreateFileW", (void *)createFile);
  replace(library, "WriteFile", (void *)writeFile);
  replace(library, "GetFileInformationByHandle", (void *)fileFacts);
  replace(library, "GetTokenInformation", (void *)tokenFacts);
  HANDLE monitor, port;
  const auto initialize =
      (LPMONITOR2 WINAPI (*)(PMONITORINIT, PHANDLE))(void *)GetProcAddress(library, "InitializePrintMonitor2");
  const MONITOR2 &spooler = *initialize(nullptr, &monitor);
  if (!listsPorts(spooler) || !spooler.pfnOpenPort(monitor, nullptr, &port)) return 1;
  ImpersonateSelf(SecurityImpersonation);

  const auto print = [&](DWORD job, string text) {
    DWORD written;
    bool isDone = spooler.pfnStartDocPort(port, nullptr, job, 1, nullptr);
    jobs += isDone;
    isDone = isDone && (spooler.pfnWritePort(port, (BYTE *)text.data(), text.size(), &written) ||
                        spooler.pfnWritePort(port, (BYTE *)text.data(), text.size(), &written));
    spooler.pfnEndDocPort(port);
    return isDone;
  };
  for (int at = 1; at < count; at++) {
    played = words[at];
    rights.clear();
    open(plays(L"open"));
    string text = "%PDF-1.7\n" + string(3000, 'x') + "\n%%EOF\r\n";
    if (plays(L"postscript")) text[1] = '!';
    if (plays(L"unfinished")) text.resize(2000);
    // A colleague lists the folder, and lets nobody else.
    const HANDLE held = plays(L"held") ? CreateFileW(SPOOL.c_str(), FILE_LIST_DIRECTORY, 0, nullptr, OPEN_EXISTING,
                                                     FILE_FLAG_BACKUP_SEMANTICS, nullptr)
                                       : nullptr;
    bool isDone = print(12, text);
    if (held) CloseHandle(held);
    if (plays(L"again")) isDone &= print(12, text);
    const int before = openHandles();
    for (int job = 100; plays(L"many") && job < 300; job++) {
      isDone &= print(job, job % 2 ? text : "");
      if (job % 100 == 0) takeFiles();
    }
    const int left = openHandles() - before + printers + jobs;
    if (plays(L"many")) takeFiles();
    const auto yes = [](bool is) { return is ? "true" : "false"; };
    printf(
        "{\"case\": \"%ls\", \"isDone\": %s, \"files\": \"%s\", \"rights\": \"%ls\", \"asUser\": %s, \"isLent\": %s, "
        "\"left\": %d}\n",
        words[at], yes(isDone), takeFiles().c_str(), rights.c_str(), yes(asUser), yes(hasToken()), left);
  }
  open(false);
  RevertToSelf();
  return !spooler.pfnClosePort(port);
}
