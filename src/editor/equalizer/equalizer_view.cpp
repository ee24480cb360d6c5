#include "editor/equalizer/equalizer_view.h"

#include "base/streams/clipboard.h"
#include "editor/equalizer/band_settings_window.h"
#include "ui/gui/windows.h"

namespace {

constexpr YString kAllBandsFormat = "YEqualizerSettings", kOneBandFormat = "EqBand";

// What the host has set meanwhile in other fields stays.
void TakeChanges(const BandPoint& before, const BandPoint& after, BandPoint& band) {
    const auto take_one = [&](auto field) {
        if (before.*field != after.*field) band.*field = after.*field;
    };
    const auto take = [&](auto... fields) { (take_one(fields), ...); };
    using B = BandPoint;
    take(&B::X, &B::Y, &B::Enabled, &B::q, &B::type, &B::Order, &B::L, &B::R);
    take(&B::HarmonicsDepth, &B::HarmonicsMaxCount, &B::HarmonicsSemitones, &B::HarmonicsOn, &B::HarmonicsLinear);
}

void Copy(const YString& format, const std::function<void(const YStoreContext&)>& store) {
    YXMLItem item(format);
    store(YStoreContext::Saving(item));
    YClipboard::PutXML(YClipboard::RegisterFormat(format), item);
}

void Paste(const YString& format, const std::function<void(const YStoreContext&)>& load) {
    YXMLItem item;
    YClipboard::GetSettings(YClipboard::RegisterFormat(format), item);
    load(YStoreContext::Loading(item));
}

}  // namespace

YEqualizerView::YEqualizerView(YEqualizerBase& equalizer, YControl& home)
    : equalizer_(equalizer),
      home_(home),
      known_(equalizer.TakeSnapshot()),
      bands_(known_.bands),
      listening_(known_.listening),
      images_(equalizer.Kind().band_count, home.GetStyle()) {
    YWindows::Get().OnStyleChange.AddHandler(*this, [this] { images_.Load(home_.GetStyle()); });
}

YEqualizerView::~YEqualizerView() {
    StopEvents();
    equalizer_.Listen({.AutoListenEnabled = listening_.AutoListenEnabled});
}

void YEqualizerView::Sync() {
    if (is_outdated && is_outdated()) return;
    for (int32_t i = 0; i < Kind().band_count; ++i) {
        if (bands_[i] == known_.bands[i]) continue;
        equalizer_.EditBand(i, [&](BandPoint& band) { TakeChanges(known_.bands[i], bands_[i], band); });
    }
    if (listening_ != known_.listening) equalizer_.Listen(listening_);
    if (equalizer_.Refresh(known_)) ReadBack();
}

void YEqualizerView::Reload() {
    equalizer_.Refresh(known_);
    ReadBack();
    OnReloaded.Raise({});
}

void YEqualizerView::ReadBack() {
    std::ranges::copy(known_.bands, bands_.begin());
    listening_ = known_.listening;
    OnChanged.Raise({});
}

void YEqualizerView::OpenBandWindow(int32_t index) {
    band_window_.reset();
    band_window_ = std::make_unique<YBandSettingsWindow>(&home_.Window(), *this, index);
    band_window_->OnCloseNotify.AddHandler(*this, [this] { band_window_.reset(); });
    band_window_->ShowModeless();
}

// --- the clipboard ---

void YEqualizerView::CopyBands() {
    Copy(kAllBandsFormat, [this](const YStoreContext& context) { YStoreBands(context, bands_, Kind().q_scale); });
}

void YEqualizerView::PasteBands() {
    std::vector<BandPoint> pasted = bands_;
    Paste(kAllBandsFormat, [&](const YStoreContext& context) { YStoreBands(context, pasted, Kind().q_scale); });
    equalizer_.EditBands([&](std::span<BandPoint> bands) { std::ranges::copy(pasted, bands.begin()); });
    Sync();
}

void YEqualizerView::CopyBand(int32_t index) {
    Copy(kOneBandFormat, [&](const YStoreContext& context) { bands_[index].Store(context, Kind().q_scale); });
}

void YEqualizerView::PasteBand(int32_t index) {
    BandPoint pasted = bands_[index];
    Paste(kOneBandFormat, [&](const YStoreContext& context) { pasted.Store(context, Kind().q_scale); });
    equalizer_.EditBands([&](std::span<BandPoint> bands) { bands[index] = pasted; });
    Sync();
}
