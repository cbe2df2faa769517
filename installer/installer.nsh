; electron-builder leaves these two out as soon as a check of our own stands here, and its check needs them.
!include "getProcessInfo.nsh"
Var pid
Var wasRunning

; A running copy is asked to quit in its own order; only one that doesn't is ended from outside.
!macro customCheckAppRunning
  ${if} ${FileExists} "$INSTDIR\${APP_EXECUTABLE_FILENAME}"
    ; A broken copy may show a box instead, which nobody closes.
    nsExec::Exec /TIMEOUT=20000 '"$INSTDIR\${APP_EXECUTABLE_FILENAME}" --quit-for-update'
    Pop $wasRunning
    Sleep 1500
  ${endIf}
  !insertmacro IS_POWERSHELL_AVAILABLE
  !insertmacro _CHECK_APP_RUNNING
!macroend

; Whoever closes Sendaro while an update waits, and opens it again at once, would see it vanish. In all other cases
; electron-builder opens it by itself.
!macro customInstall
  ${if} $wasRunning == 3
  ${andIf} ${Silent}
  ${andIfNot} ${isForceRun}
    ${StdUtils.ExecShellAsUser} $0 "$launchLink" "open" ""
  ${endIf}
!macroend
