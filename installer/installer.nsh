; electron-builder leaves these two out as soon as a check of our own stands here, and its check needs them.
!include "getProcessInfo.nsh"
Var pid

; A running copy is asked to quit in its own order; only one that doesn't is ended from outside.
!macro customCheckAppRunning
  ${if} ${FileExists} "$INSTDIR\${APP_EXECUTABLE_FILENAME}"
    ; A broken copy may show a box instead, which nobody closes.
    nsExec::Exec /TIMEOUT=20000 '"$INSTDIR\${APP_EXECUTABLE_FILENAME}" --quit-for-update'
    Pop $0
    Sleep 1500
  ${endIf}
  !insertmacro IS_POWERSHELL_AVAILABLE
  !insertmacro _CHECK_APP_RUNNING
!macroend
