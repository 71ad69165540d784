// Shows the connection's last latency. Hidden by default. Not used yet.
#pragma once
#include "ui/label.h"

class NetPing : public Component {
public:
    Maybe<Label> label;
    FIELDS(label)

protected:
    void OnStart() override;
    void OnFrame() override;

private:
    int m_lastPing = 0;
};
