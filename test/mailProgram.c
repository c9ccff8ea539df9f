// A mail program for tests: writes each message into the file that OSTREL_TEST_MAIL names, and answers what OSTREL_TEST_MAPI
// says. Built with OLD, it knows no Unicode.
#include <stdio.h>
#include <stdlib.h>
#include <windows.h>

#ifdef OLD
typedef char letter;
#define SEND MAPISendMail
#define PAGE CP_ACP
#else
typedef wchar_t letter;
#define SEND MAPISendMailW
#endif

typedef struct { ULONG reserved, kind; letter *name, *address; ULONG idSize; void *id; } Person;
typedef struct { ULONG reserved, flags, position; letter *path, *name; void *type; } File;
typedef struct {
  ULONG reserved;
  letter *subject, *text, *type, *date, *conversation;
  ULONG flags;
  Person *from;
  ULONG people;
  Person *to;
  ULONG files;
  File *file;
} Message;

static void tell(FILE *out, const letter *text) {
  char utf8[4096];
#ifdef OLD
  wchar_t wide[2048];
  MultiByteToWideChar(CP_ACP, 0, text, -1, wide, 2048);
#else
  const wchar_t *wide = text;
#endif
  WideCharToMultiByte(CP_UTF8, 0, wide, -1, utf8, sizeof utf8, NULL, NULL);
  fprintf(out, "%s\n", utf8);
}

static DWORD WINAPI stay(void *unused) {
  for (;;) Sleep(1000);
}

__declspec(dllexport) ULONG WINAPI SEND(ULONG_PTR session, ULONG_PTR owner, Message *message, ULONG flags, ULONG reserved) {
  FILE *out = _wfopen(_wgetenv(L"OSTREL_TEST_MAIL"), L"wb");
  fprintf(out, "%lx %lx %lu %lu\n", (unsigned long)owner, flags & 0xffff, message->people, message->files);
  tell(out, message->subject);
  tell(out, message->text);
  for (ULONG at = 0; at < message->people; at++) {
    fprintf(out, "%lu\n", message->to[at].kind);
    tell(out, message->to[at].name);
    tell(out, message->to[at].address);
  }
  for (ULONG at = 0; at < message->files; at++) {
    fprintf(out, "%ld\n", (long)message->file[at].position);
    tell(out, message->file[at].name);
    tell(out, message->file[at].path);
  }
  if (message->reserved || message->type || message->flags || message->from) fprintf(out, "not empty\n");
  fclose(out);
  // Others do so too.
  puts("Message");
  fflush(stdout);
  SetCurrentDirectoryA("C:\\");
  CreateThread(NULL, 0, stay, NULL, 0, NULL);
  const wchar_t *until = _wgetenv(L"OSTREL_TEST_MAIL_CLOSED");
  while (until && GetFileAttributesW(until) == INVALID_FILE_ATTRIBUTES) Sleep(50);
  out = _wfopen(_wgetenv(L"OSTREL_TEST_MAIL"), L"ab");
  fprintf(out, "closed\n");
  fclose(out);
  return _wtoi(_wgetenv(L"OSTREL_TEST_MAPI"));
}
