#include "tools/checker/screens.h"

#include <cmath>

#include "core/text.h"
#include "ui/label.h"
#include "ui/layer.h"
#include "ui/texts.h"
#include "ui/touch_area.h"
#include "world/clip.h"
#include "world/clip_track.h"

static constexpr float kWidth = 1136, kHeight = 640, kLeastTouch = 64;
static constexpr float kLeastText = 0.7f;  // of its size: smaller is hard to read

namespace {
class ScreenChecker {
public:
    ScreenChecker(const std::string& file, const TemplateBase& layout) : m_file(file), m_layout(layout) {}

    std::vector<Finding> Run() {
        for (const Ref<Object>& root : m_layout.roots) {
            for (const Ref<Label>& label : root->AllBelow<Label>()) CheckText(*label);
            for (const Ref<TouchArea>& area : root->AllBelow<TouchArea>()) CheckTouch(*area);
            for (const Ref<Widget>& widget : root->AllBelow<Widget>()) CheckPlace(*widget);
            CollectUsed(*root);
            FindIdle(*root);
        }
        return std::move(m_findings);
    }

private:
    void Warn(const Object& object, std::string text) {
        int line = 0;
        for (const auto& [part, number] : m_layout.lines)
            if (part && part->Host() == &object && !line) line = number;
        m_findings.push_back({false, m_file, line, object.name + ": " + std::move(text)});
    }

    void CheckText(const Label& label) {
        if (label.term.empty() || label.fit != Fit::Shrink) return;
        Label probe;  // belongs to nothing, so that nobody else hears of the languages
        probe.font = label.font;
        probe.width = label.width;
        probe.height = label.height;
        probe.size = label.size;
        probe.lines = label.lines;
        probe.spacing = label.spacing;
        const std::string before = Texts::Language();
        for (const std::string& language : Texts::Languages()) {
            (void)Texts::SetLanguage(language);
            probe.SetText(Texts::Translate(label.term));
            if (probe.ShownSize() < label.size * kLeastText)
                Warn(*label.Host(), "\"" + probe.text + "\" is too long for its box (" + language + ")");
        }
        (void)Texts::SetLanguage(before);
    }

    void CheckTouch(const TouchArea& area) {
        const Rect box = area.LocalRect();
        const Vector3 scale = area.Host()->WorldScale();
        const float width = std::abs(box.width * scale.x), height = std::abs(box.height * scale.y);
        if (width < kLeastTouch - 0.5f || height < kLeastTouch - 0.5f)
            Warn(*area.Host(), Format("its touch area is only {0:0} by {1:0}", width, height));
    }

    void CheckPlace(const Widget& widget) {
        for (Ref<Object> above = widget.Host(); above; above = above->Parent())
            if (const Ref<DrawLayer> layer = above->Get<DrawLayer>(); layer && layer->clips)
                return;  // scrolls into sight
        const Rect box = widget.LocalRect();
        const Vector3 middle = widget.Host()->ToWorld({box.x + box.width / 2, box.y + box.height / 2, 0});
        if (std::abs(middle.x) > kWidth / 2 || std::abs(middle.y) > kHeight / 2)
            Warn(*widget.Host(), Format("lies outside the screen, at ({0:0}, {1:0})", middle.x, middle.y));
    }

    // -- objects that nothing needs ----------------------------------------------------------------------------------
    void CollectUsed(const Object& root) {
        for (const Ref<Component>& part : root.AllBelow<Component>()) {
            const Variable all = VariableOf(*part);
            for (const Field& field : all.type->fields)
                CollectTargets({field.type, static_cast<char*>(all.data) + field.offset});
        }
        for (const Ref<ClipPlayer>& player : root.AllBelow<ClipPlayer>())
            for (const Ref<Clip>& clip : player->clips)
                if (clip)
                    for (const ClipTrack& track : clip->tracks) {
                        Ref<Object> object = player->Host();
                        for (const std::string& name : track.path)
                            if (object) object = object->Find(name);
                        if (object) m_used.insert(&*object);
                    }
    }
    void CollectTargets(const Variable& value) {
        const Type& type = value.type->Ready();
        if (type.kind == EKind::Reference && type.isObject) {
            if (const Ref<Object> object = value.Get().As<Ref<Object>>().value_or(Ref<Object>()))
                m_used.insert(&*object);
        } else if (type.kind == EKind::Record) {
            for (const Field& field : type.fields)
                CollectTargets({field.type, static_cast<char*>(value.data) + field.offset});
        } else if (type.kind == EKind::List) {
            for (std::size_t i = 0; i < type.count(value.data); ++i)
                CollectTargets({type.item, type.at(value.data, i)});
        }
    }
    void FindIdle(const Object& object) {
        if (object.Count() == 0 && object.Components().empty() && !m_used.contains(&object))
            Warn(object, "nothing binds, shows or moves it");
        for (int i = 0; i < object.Count(); ++i) FindIdle(*object.Child(i));
    }

    const std::string& m_file;
    const TemplateBase& m_layout;
    std::set<const Object*> m_used;
    std::vector<Finding> m_findings;
};
}  // namespace

std::vector<Finding> CheckScreen(const std::string& file, const TemplateBase& layout) {
    return ScreenChecker(file, layout).Run();
}
