/*
 * Turns a permission into its Android name, has the handset ask for it and runs one of two stored
 * callbacks with the answer. The question and both callbacks are static, so there is one request
 * at a time for the whole game.
 */
#include "game/managers/services/permission_manager.h"

#include "core/type.h"
#include "services/services.h"

std::string PermissionManager::GetPermittionStr(AndroidPermission permission) {
    return "android.permission." + NameOf(permission);
}

void PermissionManager::RequestPremission(AndroidPermission permission, Callback<> onGranted, Callback<> onRefused) {
    ShowDialogPremission(permission, "", 0, std::move(onGranted), std::move(onRefused));
}

void PermissionManager::ShowDialogPremission(AndroidPermission permission, const std::string& text, int durationMs,
                                             Callback<> onGranted, Callback<> onRefused) {
    s_question.Cancel();  // its answer would run the new request's callbacks
    s_question = Services::Get().handset->AskPermission(GetPermittionStr(permission), text, durationMs);
    s_question.Finished().Add(nullptr, [](const bool& isPermitted) {
        if (isPermitted)
            OnPermit();
        else
            NotPermit();
    });
    permitCallBack = std::move(onGranted);
    notPermitCallBack = std::move(onRefused);
}

void PermissionManager::ResetCallBacks() { permitCallBack = notPermitCallBack = {}; }

void PermissionManager::OnPermit() {
    // Copied and cleared before the call, because the action may itself request a permission.
    // Clearing afterwards would wipe the callbacks of that new request.
    const Callback<> action = permitCallBack;
    ResetCallBacks();
    action();
}

void PermissionManager::NotPermit() {
    const Callback<> action = notPermitCallBack;
    ResetCallBacks();
    action();
}
