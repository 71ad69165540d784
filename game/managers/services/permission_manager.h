// Asks the player for a permission of the device. A new request cancels the previous one. Not used yet.
#pragma once
#include <string>

#include "core/event.h"
#include "core/pending.h"
#include "core/type_fwd.h"

class PermissionManager {
public:
    enum class AndroidPermission {
        ACCESS_COARSE_LOCATION,
        ACCESS_FINE_LOCATION,
        ADD_VOICEMAIL,
        BODY_SENSORS,
        CALL_PHONE,
        CAMERA,
        GET_ACCOUNTS,
        PROCESS_OUTGOING_CALLS,
        READ_CALENDAR,
        READ_CALL_LOG,
        READ_CONTACTS,
        READ_EXTERNAL_STORAGE,
        READ_PHONE_STATE,
        READ_SMS,
        RECEIVE_MMS,
        RECEIVE_SMS,
        RECEIVE_WAP_PUSH,
        RECORD_AUDIO,
        SEND_SMS,
        USE_SIP,
        WRITE_CALENDAR,
        WRITE_CALL_LOG,
        WRITE_CONTACTS,
        WRITE_EXTERNAL_STORAGE
    };

    static std::string GetPermittionStr(AndroidPermission permission);  // for example "android.permission.CAMERA"
    static void RequestPremission(AndroidPermission permission, Callback<> onGranted, Callback<> onRefused);
    static void ShowDialogPremission(AndroidPermission permission, const std::string& text, int durationMs,
                                     Callback<> onGranted, Callback<> onRefused);
    static void ResetCallBacks();
    static void OnPermit();   // runs the callback for a granted permission
    static void NotPermit();  // runs the callback for a refused permission

private:
    static inline Pending<bool> s_question;
    static inline Callback<> permitCallBack, notPermitCallBack;
};
NAMES(PermissionManager::AndroidPermission, ACCESS_COARSE_LOCATION, ACCESS_FINE_LOCATION, ADD_VOICEMAIL, BODY_SENSORS,
      CALL_PHONE, CAMERA, GET_ACCOUNTS, PROCESS_OUTGOING_CALLS, READ_CALENDAR, READ_CALL_LOG, READ_CONTACTS,
      READ_EXTERNAL_STORAGE, READ_PHONE_STATE, READ_SMS, RECEIVE_MMS, RECEIVE_SMS, RECEIVE_WAP_PUSH, RECORD_AUDIO,
      SEND_SMS, USE_SIP, WRITE_CALENDAR, WRITE_CALL_LOG, WRITE_CONTACTS, WRITE_EXTERNAL_STORAGE)
