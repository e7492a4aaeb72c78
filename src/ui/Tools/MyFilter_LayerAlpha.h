// Fades what it is put on as one flat layer: its parts do not show through each other.

#pragma once

#include "display/display_object.h"
#include "display/filter.h"

class MyFilter_LayerAlpha final : public Filter {
public:
    void construct(double alpha = 1) { m_alpha = alpha; }

    double alpha() const { return m_alpha; }
    void alpha(double alpha);
    std::vector<Pass> passes(double pixelsPerUnit) const override;

private:
    double m_alpha = 1;
};

template <>
Class& classOf<MyFilter_LayerAlpha>();
