/*
 * Builds the version text from the asset "version" and puts it into the label. A missing asset
 * counts as empty XML, and an exception while reading is logged.
 */
#include "game/app/panel_version.h"

#include "core/asset.h"
#include "core/log.h"
#include "core/text.h"
#include "io/xml.h"

COMPONENT(PanelVersion, Component)

static void ReadElement(const Xml& element, std::string& version, std::string& server) {
    // The whole tree is searched in document order, so the last matching element wins.
    if (element.name == "type") server = Trim(element.text);
    if (element.name == "ver") version = Trim(element.text);
    for (const Xml& child : element.children) ReadElement(child, version, server);
}

std::string PanelVersion::Read(std::string_view xml) {
    std::string version, server;
    if (!xml.empty()) ReadElement(Xml::Parse(xml), version, server);
    // Empty XML gives "v.".
    return Format("{0}.{1}", server.empty() ? "v" : server, version);
}

void PanelVersion::OnWake() {
    const Ref<TextAsset> text = Load<TextAsset>("version");
    LogExceptions([&] { labelVersion->SetText(Read(text ? text->text : "")); });
}
