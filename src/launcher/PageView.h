// Shows a page on a desktop, which has no web engine to do it: its headings, paragraphs and links, without scripts.
//
// What a script would write into an element with the attribute data-order="name", this one takes from the JSON behind
// the address's "?".

#pragma once

#include "device/device.h"
#include "display/container.h"

class PageView final : public Device::WebView {
public:
    void open(const std::string& address, int x, int y, int width, int height) override;
    void close() override;

private:
    void addText(const Text&, double size, bool isLink);
    void onLink(const std::string& address);

    Ref<Sprite> m_page;
    double m_next = 0; // The place where the next line begins.
    double m_unit = 1;
    double m_width = 0;
    Timer m_later;
};
