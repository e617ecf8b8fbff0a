/*
 * Two panes show how memory is shared between encoding and other programs, as rows of labels in
 * gigabytes over a balancer that counts in bytes. In the preference pane a change to the number
 * runs one handler, which updates mValue and the remaining amount; the balancer learns of it when
 * Save is called. The details pane reads its figures once, while it is built.
 */
#include "platform/services/tethrixui/SharedMemoryPanes.h"

#include <algorithm>
#include <cmath>

#include "platform/core/qelcore/Localizer.h"
#include "platform/core/qelcore/Text.h"

namespace tethrixui {
using qelcore::ZString;
using namespace qelui::controls;

namespace {
constexpr double kGigabyte = 1 << 30;
constexpr float kRowHeight = 26, kNumberLeft = 300, kNumberWidth = 120;

UTF16String Gigabytes(double amount) {
    return ZString("$$$/RWT/Memory/Gigabytes=@0 GB", {qelcore::utility::NumberToString(amount, 1)});
}

Ptr<UI_StaticText> AddText(UI_SubView& pane, int row, float left, float width, UTF16String const& text) {
    Ptr<UI_StaticText> const label = new UI_StaticText;
    label->SetValue(text);
    label->UI_SetLocalRectF({left, float(row) * kRowHeight, width, kRowHeight});
    pane.ChildPushBack(label);
    return label;
}

// Returns the label with the number, not the caption, so that a caller can change the amount
// later.
Ptr<UI_StaticText> AddRow(UI_SubView& pane, int row, char const* caption, double amount) {
    AddText(pane, row, 0, kNumberLeft, ZString(caption));
    return AddText(pane, row, kNumberLeft, kNumberWidth, Gigabytes(amount));
}
}  // namespace

// Members are initialised in the order of their declaration, so mValue reads the balancer before
// the parameter is moved away. Declared after mBalancer, it would go through an empty pointer.
SharedMemoryPrefPane::SharedMemoryPrefPane(std::shared_ptr<memorybalancer::MemoryBalancer> balancer)
    : mValue(double(balancer->GetReservedForOthers()) / kGigabyte),
      mBalancer(std::move(balancer)),
      mReserved(new UI_HotTextNumber) {
    AddRow(*this, 0, "$$$/RWT/Memory/Installed=Installed memory:", double(mBalancer->GetInstalled()) / kGigabyte);
    AddText(*this, 1, 0, kNumberLeft, ZString("$$$/RWT/Memory/Reserved=Memory reserved for other applications:"));
    mReserved->UI_SetNodeID("UI_HotText_Reserved");
    mReserved->SetDecimals(1);
    mReserved->SetSuffix(u" " + ZString("$$$/RWT/Memory/GB=GB"));
    // Rounded down to the one decimal shown, so the limit does not exceed what is installed: 15.87
    // gives floor(158.7) / 10 = 15.8.
    mReserved->SetLimits(0, std::floor(double(mBalancer->GetInstalled()) / kGigabyte * 10) / 10);
    mReserved->SetValue(mValue);
    mReserved->UI_SetLocalRectF({kNumberLeft, kRowHeight, kNumberWidth, kRowHeight});
    ChildPushBack(mReserved);
    // The 0 stands until ShowRest is called below, which needs mRest to be set.
    mRest = AddRow(*this, 2, "$$$/RWT/Memory/ForEncoding=Memory available for encoding:", 0);
    AddText(*this, 3, 0, kNumberLeft + kNumberWidth,
            ZString("$$$/RWT/Memory/Note=With less memory, fewer outputs are encoded at the same time."));
    ShowRest();
    auto const follow = [this](auto*) {
        mValue = std::clamp(mReserved->GetValue(), 0.0, double(mBalancer->GetInstalled()) / kGigabyte);
        ShowRest();
    };
    mReserved->NotifyWhenChanged(follow);
    mReserved->NotifyWhenChangedInteractively(follow);
}

// The first call uses the balancer's figure as it is, without the clamp; a reserve above the
// installed amount gives 0 here, not a negative number.
void SharedMemoryPrefPane::ShowRest() {
    mRest->SetValue(Gigabytes(std::max(double(mBalancer->GetInstalled()) / kGigabyte - mValue, 0.0)));
}

// The cast drops any fraction of a byte: 1.5 becomes 1610612736.
void SharedMemoryPrefPane::Save() { mBalancer->SetReservedForOthers(std::uint64_t(mValue * kGigabyte)); }

SharedMemoryDetailsPane::SharedMemoryDetailsPane(std::shared_ptr<memorybalancer::MemoryBalancer> balancer) {
    AddRow(*this, 0, "$$$/RWT/Memory/Installed=Installed memory:", double(balancer->GetInstalled()) / kGigabyte);
    AddRow(*this, 1, "$$$/RWT/Memory/Reserved=Memory reserved for other applications:",
           double(balancer->GetReservedForOthers()) / kGigabyte);
    AddRow(*this, 2, "$$$/RWT/Memory/Free=Free for encoding now:", double(balancer->GetFree()) / kGigabyte);
}
}  // namespace tethrixui
