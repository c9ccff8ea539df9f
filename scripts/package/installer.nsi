; Installs the program, or a newer version in place of the present one. See README.md.
Target amd64-unicode ; the stub of 32 bits, which is the default, does not run where there are only 64
Unicode true
; Not /SOLID: everything would be unpacked into the temporary folder first.
SetCompressor lzma
SetCompressorDictSize 64
AllowSkipFiles off
RequestExecutionLevel user
ManifestDPIAware true
!include MUI2.nsh
!include FileFunc.nsh
!include LogicLib.nsh
!include WordFunc.nsh
!include nsDialogs.nsh

Name "Ostrel PDF"
OutFile "${OUTPUT}"
Caption "$(CAPTION)"
BrandingText " "
InstallButtonText "$(INSTALL)"
AutoCloseWindow true
ShowInstDetails nevershow
SetFont "Segoe UI" 9
VIProductVersion "${VERSION}.0"
VIAddVersionKey /LANG=0 "ProductName" "Ostrel PDF"
VIAddVersionKey /LANG=0 "ProductVersion" "${VERSION}"
VIAddVersionKey /LANG=0 "FileVersion" "${VERSION}"
VIAddVersionKey /LANG=0 "FileDescription" "Ostrel PDF"
VIAddVersionKey /LANG=0 "LegalCopyright" " "

!define UNINSTALL "Software\Microsoft\Windows\CurrentVersion\Uninstall\OstrelPDF"
!define KIND "Software\Classes\OstrelPDF.Document"
!define CAPABILITIES "Software\OstrelPDF\Capabilities"
!define PROGRAM_FILE "$INSTDIR\Ostrel PDF.exe"

; What can keep it from installing, by the numbers that Windows has for it: they are the exit codes.
!define TOO_FULL 112
!define NO_RIGHTS 740
!define NO_BROWSER 1157
!define FAILED 1603
!define IN_USE 1618 ; who rolls programs out tries again
!define NEWER 1638

; Switches. Flags are 1 or empty.
Var parameters
Var updated ; --updated: started by the program, which ends
Var forceRun ; --force-run: the program comes back, whatever happens
Var elevated ; --elevated: started by the installer that has the user's rights, which has asked him all

Var rights ; of an administrator
Var forAll ; installs for all users
Var mine ; version that the present user has for himself
Var everybodys ; version that all users have
Var present ; the one of these that is replaced
Var needed ; room, in MB
Var files ; name of the folder that is being unpacked
Var lock ; file that only one installer can hold
Var program ; the program's file, while nobody may start it
Var patience ; half seconds left to wait
Var problem ; 0, or one of the above
Var unseen ; has a window that nobody sees
Var choice ; of the page that is shown

!macro readSwitch NAME RESULT
  ClearErrors
  ${GetOptions} $parameters "${NAME}" $0
  ${IfNot} ${Errors}
    StrCpy ${RESULT} 1
  ${EndIf}
!macroend

; Into $0: what has to end first.
!macro tellUse
  ${If} ${FileExists} "$INSTDIR\installation" ; of another installer: this one has released its own
    StrCpy $0 "$(INSTALLER_AT_WORK)"
  ${Else}
    StrCpy $0 "$(IN_USE)"
    ${If} $forAll == 1
      StrCpy $0 "$0$\n$\n$(IN_USE_BY_OTHERS)"
    ${EndIf}
  ${EndIf}
!macroend

!include rights.nsh
!include shortcut.nsh
!define MUI_ICON "${ICON}"
!define MUI_UNICON "${ICON}"
!define MUI_CUSTOMFUNCTION_GUIINIT hideWindow
Page custom askForWhom takeForWhom
!define MUI_PAGE_CUSTOMFUNCTION_PRE holdShutdown
!define MUI_PAGE_CUSTOMFUNCTION_LEAVE endInstalling
!define MUI_PAGE_HEADER_TEXT "$(INSTALLING)"
!define MUI_PAGE_HEADER_SUBTEXT ""
!define MUI_INSTFILESPAGE_ABORTHEADER_TEXT "$(NOT_DONE)"
!define MUI_INSTFILESPAGE_ABORTHEADER_SUBTEXT ""
!insertmacro MUI_PAGE_INSTFILES
Page custom showDone takeDone
!include uninstall.nsh
!insertmacro MUI_LANGUAGE "French"
!insertmacro MUI_LANGUAGE "English"
!insertmacro MUI_LANGUAGE "German"
!insertmacro MUI_LANGUAGE "Spanish"
!include texts.nsh

Section "" contents
  SetDetailsPrint none
  ${Do}
    ${If} $forAll == 1
    ${AndIfNot} $rights == 1
      Call installElevated
    ${Else}
      Call prepare
      ${If} $problem = 0
        SetOutPath "$INSTDIR\$files"
        File /r "${PROGRAM}/${VERSION}/*"
        FileOpen $0 "$INSTDIR\$files\langue-installation.txt" w
        FileWrite $0 $LANGUAGE
        FileClose $0
        SetOutPath "$INSTDIR"
        File "/oname=Ostrel PDF.exe.new" "${PROGRAM}/Ostrel PDF.exe"
        SetOutPath "$SYSDIR" ; or this process would hold the folder
        Call exchange
      ${EndIf}
      ${If} $problem = 0
        Call register
      ${EndIf}
      Call tidy
    ${EndIf}
    ${If} $problem = 0
      ${Break}
    ${EndIf}
    Call tellProblem ; ends the installer, or the user tries again
  ${Loop}
  ${If} $forAll == 1
  ${AndIf} $mine != ""
  ${AndIf} $elevated == ""
    Call removeMine
  ${EndIf}
  ${If} ${Silent}
    Call leave
  ${EndIf}
SectionEnd

Function .onInit
  SetRegView 64
  StrCpy $problem 0
  ${GetParameters} $parameters
  Call haveSafeRights
  !insertmacro readSwitch "--updated" $updated
  !insertmacro readSwitch "--force-run" $forceRun
  !insertmacro readSwitch "--elevated" $elevated
  !insertmacro readSwitch "/ALLUSERS" $forAll

  StrCpy $0 "$LOCALAPPDATA\Programs\Ostrel PDF\Ostrel PDF.exe"
  Call readVersion
  StrCpy $mine $0
  StrCpy $0 "$PROGRAMFILES64\Ostrel PDF\Ostrel PDF.exe"
  Call readVersion
  StrCpy $everybodys $0
  ${If} $everybodys != ""
    ; Nobody gets one of his own beside it. Who has one nevertheless keeps it up to date: it is the one that he opens.
    ${VersionCompare} "$mine" "${VERSION}" $0
    ${If} $updated == ""
    ${OrIf} $mine == ""
    ${OrIf} $0 <> 2
      StrCpy $forAll 1
    ${EndIf}
  ${EndIf}
  Call choosePlace
  Call chooseLanguage

  ${If} $elevated == ""
    Call lookAround
  ${EndIf}
  ${If} ${Silent}
  ${AndIf} $updated$elevated != ""
    ; Windows lets only a window hold up its shutdown: this one is not seen.
    StrCpy $unseen 1
    SetSilent normal
  ${EndIf}
FunctionEnd

; The version of the program's file $0, or nothing.
Function readVersion
  ClearErrors
  GetDLLVersion "$0" $1 $2
  StrCpy $0 ""
  ${IfNot} ${Errors}
    IntOp $0 $1 >> 16
    IntOp $1 $1 & 0xffff
    IntOp $2 $2 >> 16
    StrCpy $0 "$0.$1.$2"
  ${EndIf}
FunctionEnd

Function choosePlace
  ${If} $forAll == 1
    SetShellVarContext all
    StrCpy $INSTDIR "$PROGRAMFILES64\Ostrel PDF"
    StrCpy $present $everybodys
  ${Else}
    SetShellVarContext current
    StrCpy $INSTDIR "$LOCALAPPDATA\Programs\Ostrel PDF"
    StrCpy $present $mine
  ${EndIf}
FunctionEnd

; That of Windows the first time, and the same ever after.
Function chooseLanguage
  ReadRegDWORD $0 SHCTX "${UNINSTALL}" "Language"
  ${If} $elevated == 1
    ${GetOptions} $parameters "--language=" $0
  ${EndIf}
  ${If} $0 > 0
    StrCpy $LANGUAGE $0
  ${EndIf}
FunctionEnd

; What the user has to know before anything happens.
Function lookAround
  ${If} $updated == ""
    Call findBrowser
    ${If} $0 == ""
      StrCpy $problem ${NO_BROWSER}
      MessageBox MB_ICONSTOP "$(NO_BROWSER)" /SD IDOK
      Call leave
    ${EndIf}
  ${EndIf}
  ${VersionCompare} "$present" "${VERSION}" $0
  ${If} $0 = 1
    StrCpy $problem ${NEWER}
    MessageBox MB_YESNO|MB_DEFBUTTON2|MB_ICONEXCLAMATION "$(OLDER)" /SD IDNO IDYES older
    Call leave
    older:
    StrCpy $problem 0
  ${EndIf}
FunctionEnd

!macro lookForBrowser FOLDER PROGRAM
  ReadEnvStr $1 "${FOLDER}"
  ${If} $0 == ""
  ${AndIf} $1 != ""
  ${AndIf} ${FileExists} "$1\${PROGRAM}"
    StrCpy $0 "$1\${PROGRAM}"
  ${EndIf}
!macroend
!macro lookForBrowserIn FOLDER
  !insertmacro lookForBrowser "${FOLDER}" "Chromium\Application\chrome.exe"
  !insertmacro lookForBrowser "${FOLDER}" "Google\Chrome\Application\chrome.exe"
  !insertmacro lookForBrowser "${FOLDER}" "Microsoft\Edge\Application\msedge.exe"
!macroend
; Its path, or nothing, into $0. The program looks in the same places (findBrowser.ts).
Function findBrowser
  ReadEnvStr $0 OSTREL_BROWSER
  ${If} $0 == ""
    !insertmacro lookForBrowserIn "ProgramFiles"
    !insertmacro lookForBrowserIn "ProgramFiles(x86)"
    !insertmacro lookForBrowserIn "LocalAppData"
  ${ElseIfNot} ${FileExists} "$0"
    StrCpy $0 ""
  ${EndIf}
FunctionEnd

Function hideWindow
  ${If} $unseen == 1
    System::Call 'user32::EnableWindow(p $HWNDPARENT, i 0)'
    System::Call 'user32::SetWindowLongPtrW(p $HWNDPARENT, i -20, p 0x08000080)' ; no button in the taskbar, never active
    System::Call 'user32::SetWindowPos(p $HWNDPARENT, p 0, i -9000, i -9000, i 0, i 0, i 0x55)' ; shown, there, as it is
  ${EndIf}
FunctionEnd

Function askForWhom
  ${If} $unseen == 1
    Abort
  ${EndIf}
  !insertmacro MUI_HEADER_TEXT "Ostrel PDF ${VERSION}" ""
  nsDialogs::Create 1018
  Pop $0
  ${If} $everybodys != ""
    ${NSD_CreateLabel} 0 0 100% 20u "$(ALL_HAVE_IT)"
    Pop $0
  ${Else}
    ${NSD_CreateLabel} 0 0 100% 12u "$(FOR_WHOM)"
    Pop $0
    ${NSD_CreateRadioButton} 0 16u 100% 12u "$(FOR_ME)"
    Pop $0
    ${NSD_CreateRadioButton} 0 32u 100% 12u "$(FOR_ALL)"
    Pop $choice
    ${NSD_CreateLabel} 12u 46u 90% 12u "$(ASKS_RIGHTS)"
    Pop $1
    ; Who starts it as administrator may have borrowed another one's account, where it would serve nobody.
    ${If} $rights == 1
    ${AndIf} $mine == ""
    ${OrIf} $forAll == 1
      StrCpy $0 $choice
    ${EndIf}
    ${NSD_Check} $0
  ${EndIf}
  ${If} $present == ${VERSION}
    ${NSD_CreateLabel} 0 72u 100% 20u "$(REPAIRS)"
    Pop $0
  ${ElseIf} $present != ""
    ${NSD_CreateLabel} 0 72u 100% 20u "$(REPLACES)"
    Pop $0
  ${EndIf}
  nsDialogs::Show
FunctionEnd

Function takeForWhom
  ${If} $everybodys == ""
    ${NSD_GetState} $choice $forAll
    Call choosePlace
  ${EndIf}
FunctionEnd

; Who closes the program often leaves Windows next, and would find the old version again the next day, every day.
Function holdShutdown
  System::Call 'user32::ShutdownBlockReasonCreate(p $HWNDPARENT, w "$(INSTALLING)")'
  ${If} $unseen == 1
    SetSilent silent
  ${EndIf}
FunctionEnd

Function showDone
  !insertmacro MUI_HEADER_TEXT "$(DONE)" ""
  nsDialogs::Create 1018
  Pop $0
  ${NSD_CreateCheckBox} 0 0 100% 12u "$(OPEN)"
  Pop $choice
  ${NSD_Check} $choice
  GetDlgItem $0 $HWNDPARENT 1
  SendMessage $0 ${WM_SETTEXT} 0 "STR:$(CLOSE)"
  nsDialogs::Show
FunctionEnd

Function takeDone
  ${NSD_GetState} $choice $0
  ${If} $0 == 1
    Call startProgram
  ${EndIf}
FunctionEnd

; Starts itself with the rights of an administrator, and keeps its own file from being exchanged meanwhile.
Function installElevated
  StrCpy $problem ${NO_RIGHTS}
  ${If} $elevated == 1
    Return
  ${EndIf}
  ${IfNot} ${Silent}
    FindWindow $0 "#32770" "" $HWNDPARENT
    GetDlgItem $0 $0 1004
    ${NSD_AddStyle} $0 8 ; PBS_MARQUEE
    SendMessage $0 0x40a 1 0 ; PBM_SETMARQUEE
  ${EndIf}
  StrCpy $1 "/S /ALLUSERS --elevated --language=$LANGUAGE"
  ${If} $updated == 1
    StrCpy $1 "$1 --updated"
  ${EndIf}
  !insertmacro runElevated "$EXEPATH"
FunctionEnd

; Two of them would both want to open PDF files, and to be kept up to date. His settings stay.
Function removeMine
  SetShellVarContext current
  StrCpy $0 "$LOCALAPPDATA\Programs\Ostrel PDF"
  SetShellVarContext all
  ${Do}
    ExecWait '"$0\Uninstall.exe" /S _?=$0' $problem
    ${If} $problem <> ${IN_USE}
    ${OrIf} ${Silent}
      ${Break}
    ${EndIf}
    Push $0
    Call tellProblem
    Pop $0
  ${Loop}
  ${If} $problem = 0
    Delete "$0\Uninstall.exe"
    RMDir "$0"
  ${EndIf}
  StrCpy $problem 0
FunctionEnd

; Says what is in the way. Comes back if the user wants to try again.
Function tellProblem
  StrCpy $0 "$(FAILED)"
  ${If} $problem = ${IN_USE}
    !insertmacro tellUse
  ${ElseIf} $problem = ${TOO_FULL}
    Call readNeeded
    StrCpy $0 "$(TOO_FULL)"
  ${ElseIf} $problem = ${NO_RIGHTS}
    StrCpy $0 "$(NO_RIGHTS)"
  ${EndIf}
  MessageBox MB_RETRYCANCEL|MB_ICONEXCLAMATION "$0" /SD IDCANCEL IDRETRY again
  Call leave
  again:
FunctionEnd

Function leave
  ${If} $forceRun == 1
    Call startProgram
  ${EndIf}
  SetErrorLevel $problem
  Quit
FunctionEnd

; Without the rights of an administrator, and not in its own folder, which it would hold.
Function startProgram
  SetOutPath "$PROFILE"
  ${If} $rights == 1
    Exec '"$WINDIR\explorer.exe" "${PROGRAM_FILE}"'
  ${Else}
    Exec '"${PROGRAM_FILE}"'
  ${EndIf}
FunctionEnd

; In MB.
Function readNeeded
  SectionGetSize ${contents} $needed
  IntOp $needed $needed / 1000
  IntOp $needed $needed + 20
FunctionEnd

; Looks at all that could be in the way later, before the first file is written.
Function prepare
  CreateDirectory "$INSTDIR"
  ClearErrors
  FileOpen $lock "$INSTDIR\installation" w
  ${If} ${Errors}
    StrCpy $lock ""
    StrCpy $problem ${FAILED}
    ${If} ${FileExists} "$INSTDIR\installation" ; another installer is at work
      StrCpy $problem ${IN_USE}
    ${EndIf}
    Return
  ${EndIf}
  StrCpy $patience 10
  ${If} $updated == 1
    StrCpy $patience 240
  ${EndIf}
  Call awaitEnd
  Call releaseProgram
  ${If} $problem <> 0
    Return
  ${EndIf}

  ; One that was stopped while it renewed this very version.
  Call nameFolder
  ${If} $problem <> 0
    Return
  ${EndIf}
  Call removeOthers
  StrCpy $files ${VERSION}
  ${If} $present == ${VERSION}
  ${AndIf} ${FileExists} "$INSTDIR\$present\*"
    StrCpy $files ${VERSION}.new
  ${EndIf}

  Call readNeeded
  System::Call 'kernel32::GetDiskFreeSpaceExW(w "$INSTDIR", *l .r0, p 0, p 0)'
  System::Int64Op $0 / 1000000
  Pop $0
  ${If} $0 < $needed
    StrCpy $problem ${TOO_FULL}
  ${EndIf}
FunctionEnd

; Waits until the program has ended for all users: nobody can write into the file of one that runs.
; Until `releaseProgram` nobody can start it either.
Function awaitEnd
  StrCpy $problem 0
  ${DoWhile} ${FileExists} "${PROGRAM_FILE}"
    ClearErrors
    FileOpen $program "${PROGRAM_FILE}" a
    ${IfNot} ${Errors}
      Return
    ${EndIf}
    StrCpy $program ""
    ${If} $patience <= 0
      StrCpy $problem ${IN_USE}
      Return
    ${EndIf}
    IntOp $patience $patience - 1
    Sleep 500
  ${Loop}
FunctionEnd

Function releaseProgram
  ${If} $program != ""
    FileClose $program
    StrCpy $program ""
  ${EndIf}
FunctionEnd

; The program's file knows the folder of its version: the moment when it is replaced is that of the update.
Function exchange
  ${If} $files != ${VERSION}
    Call awaitEnd
    ${If} $problem = 0
      ClearErrors
      Rename "$INSTDIR\${VERSION}" "$INSTDIR\${VERSION}.old"
      ${If} ${Errors}
        StrCpy $problem ${FAILED}
      ${Else}
        Call nameFolder
        StrCpy $problem 0 ; the next installer names it
      ${EndIf}
    ${EndIf}
    Call releaseProgram
  ${EndIf}
  ${If} $problem = 0
    StrCpy $1 "${PROGRAM_FILE}"
    Call replace
  ${EndIf}
FunctionEnd

; Gives the new folder of the present version its name, once an antivirus has looked at all files in it.
; Until then the program finds it under both names.
Function nameFolder
  ${DoUntil} ${FileExists} "$INSTDIR\$present\*"
    ClearErrors
    Rename "$INSTDIR\$present.new" "$INSTDIR\$present"
    ${IfNot} ${Errors}
    ${OrIfNot} ${FileExists} "$INSTDIR\$present.new\*"
      Return
    ${EndIf}
    ${If} $patience <= 0
      StrCpy $problem ${IN_USE}
      Return
    ${EndIf}
    IntOp $patience $patience - 1
    Sleep 500
  ${Loop}
FunctionEnd

; Gives the file $1.new its name. An antivirus may look at either for some seconds.
Function replace
  ; A computer that goes down right afterwards has all of it on the disk.
  System::Call 'kernel32::CreateFileW(w "$1.new", i 0x40000000, i 7, p 0, i 3, i 0, p 0) p .r0' ; GENERIC_WRITE, OPEN_EXISTING
  System::Call 'kernel32::FlushFileBuffers(p r0)'
  System::Call 'kernel32::CloseHandle(p r0)'
  ${Do}
    System::Call 'kernel32::MoveFileExW(w "$1.new", w r1, i 9) i .r0' ; MOVEFILE_REPLACE_EXISTING, MOVEFILE_WRITE_THROUGH
    ${If} $0 <> 0
      Return
    ${EndIf}
    IntOp $patience $patience - 1
    Sleep 500
  ${LoopUntil} $patience < 0
  StrCpy $problem ${IN_USE}
FunctionEnd

; What an update keeps: shortcuts that the user has moved or removed, and the program by which Windows opens PDF files.
Function register
  ReadRegStr $0 SHCTX "${UNINSTALL}" "DisplayName"
  ${If} $0 == ""
  ${OrIf} $present == "" ; somebody has thrown its folder away
  ${OrIf} $present == ${VERSION} ; who installs it once more may miss it
    StrCpy $0 "$SMPROGRAMS\Ostrel PDF.lnk"
    CreateShortcut /NoWorkingDir $0 "${PROGRAM_FILE}"
    Call joinWindows
  ${EndIf}
  StrCpy $present ${VERSION}
  WriteRegStr SHCTX "${KIND}" "" "$(PDF_DOCUMENT)"
  WriteRegStr SHCTX "${KIND}\DefaultIcon" "" "${PROGRAM_FILE},0"
  WriteRegStr SHCTX "${KIND}\shell\open\command" "" '"${PROGRAM_FILE}" "%1"'
  WriteRegStr SHCTX "Software\Classes\.pdf\OpenWithProgids" "OstrelPDF.Document" ""
  WriteRegStr SHCTX "${CAPABILITIES}" "ApplicationName" "Ostrel PDF"
  WriteRegStr SHCTX "${CAPABILITIES}" "ApplicationDescription" "$(DESCRIPTION)"
  WriteRegStr SHCTX "${CAPABILITIES}" "ApplicationIcon" "${PROGRAM_FILE},0"
  WriteRegStr SHCTX "${CAPABILITIES}\FileAssociations" ".pdf" "OstrelPDF.Document"
  WriteRegStr SHCTX "Software\RegisteredApplications" "OstrelPDF" "${CAPABILITIES}"
  System::Call 'shell32::SHChangeNotify(i 0x08000000, i 0, p 0, p 0)' ; SHCNE_ASSOCCHANGED

  WriteUninstaller "$INSTDIR\Uninstall.exe.new"
  StrCpy $1 "$INSTDIR\Uninstall.exe"
  Call replace
  ${If} $problem <> 0 ; the former one is open, and does as well
    Delete "$1.new"
    StrCpy $problem 0
  ${EndIf}
  WriteRegStr SHCTX "${UNINSTALL}" "DisplayName" "Ostrel PDF"
  WriteRegStr SHCTX "${UNINSTALL}" "DisplayVersion" "${VERSION}"
  WriteRegStr SHCTX "${UNINSTALL}" "DisplayIcon" "${PROGRAM_FILE},0"
  WriteRegStr SHCTX "${UNINSTALL}" "Publisher" "${PUBLISHER}"
  WriteRegStr SHCTX "${UNINSTALL}" "InstallLocation" "$INSTDIR"
  ${If} $forAll == 1
    ; The printer gets the port of this version. Whoever has never opened the program gets his prints too.
    ReadRegStr $0 HKLM "SYSTEM\CurrentControlSet\Control\Print\Printers\Ostrel PDF" "Name"
    ${If} $0 != ""
      ExecWait '"$INSTDIR\${VERSION}\resources\outils\imprimante-changer.exe" --action install'
    ${EndIf}
  ${EndIf}
  WriteRegStr SHCTX "${UNINSTALL}" "UninstallString" '"$INSTDIR\Uninstall.exe"'
  WriteRegStr SHCTX "${UNINSTALL}" "QuietUninstallString" '"$INSTDIR\Uninstall.exe" /S _?=$INSTDIR'
  WriteRegDWORD SHCTX "${UNINSTALL}" "Language" $LANGUAGE
  WriteRegDWORD SHCTX "${UNINSTALL}" "NoModify" 1
  WriteRegDWORD SHCTX "${UNINSTALL}" "NoRepair" 1
  SectionGetSize ${contents} $0
  WriteRegDWORD SHCTX "${UNINSTALL}" "EstimatedSize" $0
FunctionEnd

; Leaves one whole program: the new one, or else the former.
Function tidy
  ${If} $lock == ""
    Return
  ${EndIf}
  Delete "${PROGRAM_FILE}.new"
  Call removeOthers
  FileClose $lock
  StrCpy $lock ""
  Delete "$INSTDIR\installation"
  RMDir "$INSTDIR"
FunctionEnd

; Folders of other versions than the present one, which may still be called « new ».
Function removeOthers
  StrCpy $2 $present
  ${IfNot} ${FileExists} "$INSTDIR\$present\*"
    StrCpy $2 "$present.new"
  ${EndIf}
  FindFirst $0 $1 "$INSTDIR\*"
  ${DoWhile} $1 != ""
    StrCpy $3 $1 1
    IntOp $4 $3 + 0
    ${If} $4 == $3 ; a version: others may be the user's
    ${AndIf} $1 != $2
    ${AndIf} ${FileExists} "$INSTDIR\$1\*"
      RMDir /r "$INSTDIR\$1"
    ${EndIf}
    FindNext $0 $1
  ${Loop}
  FindClose $0
FunctionEnd

; NSIS gives up when a file can't be written. It then calls this if it has no window, or else once the user has closed it.
Function .onInstFailed
  StrCpy $problem ${FAILED}
  SetOutPath "$SYSDIR"
  Call tidy
  Call leave
FunctionEnd

; The page stays, to tell that.
Function endInstalling
  ${If} ${Abort}
    SetOutPath "$SYSDIR"
    Call tidy
    ${If} $unseen == 1
      Call .onInstFailed
    ${EndIf}
    GetDlgItem $0 $HWNDPARENT 2
    SendMessage $0 ${WM_SETTEXT} 0 "STR:$(CLOSE)"
  ${EndIf}
FunctionEnd
