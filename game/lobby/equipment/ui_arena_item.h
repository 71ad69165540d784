// Parts of an arena list: a page, its background, and an equipment item. Not used yet.
#pragma once
#include <functional>

#include "game/foundation/mono_behaviour_object.h"
#include "ui/layer.h"
#include "ui/sprite.h"
#include "world/clip.h"

class UIArenaItem : public MonoBehaviourObject {
public:
    Ref<Widget> widget;
    Ref<Sprite> spriteImage;
    Ref<ClipPlayer> unlockAnimation;
    FIELDS(widget, spriteImage, unlockAnimation)

    void Play(Ref<DrawLayer> panel, float centerOffset);  // `centerOffset`: scroll position that centres the page
    void Refresh();
    void Highlight(float visibility);  // 1 for a page in the middle, less for others
    void PlayUnlock(std::function<void()> then);
    void PlayLock(std::function<void()> then);

protected:
    void OnWake() override { Highlight(1); }
    void OnFrame() override;

private:
    Routine PlayEffect(bool isUnlocking, std::function<void()> then);
    Ref<DrawLayer> m_panel;
    float m_centerOffset = 0;
};

class UIArenaBG : public Component {
public:
    Ref<Picture> texture;
    FIELDS(texture)
    void Init(int32_t id, const std::string& bgName, int index);
    int32_t ID() const { return m_id; }
    int Index() const { return m_index; }

private:
    int32_t m_id = 0;
    int m_index = 0;
};

class UIArenaEquipItem : public Component {
public:
    Ref<Object> notOpened;
    Ref<Sprite> spriteEquipment;
    FIELDS(notOpened, spriteEquipment)
    void Play(const std::string& equipName);  // a sprite's name; if empty, shows `notOpened`
};
