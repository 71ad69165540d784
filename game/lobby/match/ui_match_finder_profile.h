// A player's card: picture, flag, name and timer. Not used yet.
#pragma once
#include <string>

#include "audio/audio.h"
#include "ui/label.h"
#include "ui/sprite.h"
#include "world/clip.h"

class UIMatchFinderProfile : public Component {
public:
    Ref<Object> icon;
    Ref<ClipPlayer> timer;
    Maybe<Label> labelName;
    Maybe<Picture> texFlag, texPhoto;
    Ref<ClipPlayer> m_anim;
    Ref<AudioClip> audioUser;
    FIELDS(icon, timer, labelName, texFlag, texPhoto, m_anim, audioUser)

    int64_t PID() const { return m_PID; }
    void SetPID(int64_t pid) { m_PID = pid; }
    void SetName(const std::string& name);
    void SetFlag(const std::string& countryCode);
    void SetPhoto(const std::string& address);           // empty: the layout's own picture
    void SetFacebookPhoto(const std::string& socialID);  // empty: the social network's default picture
    void SetPhotoTexture(Ref<Texture> picture);
    void Play();
    void PlayTimer(bool isActive);
    void ResetTimer();
    void Clear();

protected:
    void OnWake() override;

private:
    void SetFlagTexture(bool isPlaceholder, const std::string& name, Ref<Texture> flag);
    void GetProfile(bool isSuccess, Ref<Texture> picture, std::string socialID);

    Ref<Texture> m_defTexture;
    std::string m_flagName, m_facebookID;  // requested flag; social ID of the requested picture
    bool m_isOn = false;
    int64_t m_PID = 0, m_facebookPID = 0;  // the shown player; the player whose picture was requested
};
