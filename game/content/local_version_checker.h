// Downloads translations from an address that the server sends, and uses them instead of the built-in ones.
#pragma once
#include <string>

#include "core/bytes.h"
#include "core/event.h"
#include "game/foundation/mono_singleton.h"

class LocalVersionChecker : public MonoSingleton<LocalVersionChecker> {
public:
    static constexpr const char* VERSION_INFO = "VersionInfo";  // the translation of this key is the version number

    // Loads translations from `file_url`. At the end, even after a failure, destroys this object and calls `callback`.
    void CheckLocalizationVersion(const std::string& file_url, Callback<> callback);
    void CheckLocalizationVersion(const std::string& getinfo_url);  // `getinfo_url`: a page with the package's address
    static int32_t GetLocalVersion();
    void Close();

protected:
    void OnAwake() override { Host()->SurviveSceneChange(); }

private:
    void DownloadLocalFile(const std::string& file_url);
    static bool ImportTexts(const Bytes& package);
    Routine DownloadLocalization(std::string file_url, std::string file_name);
    Routine CheckLocalization(std::string url);

    Callback<> m_Callback;
};
