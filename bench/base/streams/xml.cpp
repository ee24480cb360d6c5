/*
 * Times loading and saving of a settings document against pugixml. MakeSettings fills a tree, and
 * our own writer turns it into the text that both libraries then read, so they work on the same
 * content. In both benchmarks this preparation lies outside the measured time, while making and
 * destroying the objects of each run lies within it.
 */
#include <pugixml.hpp>

#include <sstream>
#include <stdexcept>

#include "base/streams/memory_stream.h"
#include "base/streams/xml/xml_item.h"
#include "bench.h"

namespace {

// Settings of 1 MB: bands and modulators with numbers, as presets and host states have them.
void MakeSettings(YXMLItem& root) {
    // 280 presets with 40 bands each make 11200 bands, with five attributes apiece.
    for (int preset = 0; preset < 280; ++preset) {
        YXMLItem* item = root.AddSubItem("preset");
        item->SetAttribute("name", YString("Preset ") + YString::FromInt(preset));
        for (int band = 0; band < 40; ++band) {
            YXMLItem* point = item->AddSubItem("Band");
            // The values have fractions, so that converting numbers is a real part of the work.
            // Preset 3, band 2 gives 4.193, and from it a frequency of 71.281.
            const double value = preset * 0.731 + band;
            point->SetAttributeInt("Enabled", band & 1);
            point->SetAttribute("FilterType", "LowShelf");
            point->SetAttributeDouble("Frequency", value * 17);
            point->SetAttributeDouble("Gain", -value / 3);
            point->SetAttributeDouble("Q", 0.7071);
        }
    }
}

const Benchmark load("xml: load 1 MB of settings", [](const std::string& name) {
    YXMLItem root("settings");
    MakeSettings(root);
    YMemoryStream stream;
    root.SaveToStream(stream, true);
    const std::string document(stream.Bytes());

    const auto seconds = BestSeconds(
        [&] {
            YMemoryStream input(document);
            // Each run reads from a stream of its own, so it begins at the start of the document.
            YXMLItem loaded;
            // A failed load would look fast, so it ends the benchmark instead of giving a time.
            if (!loaded.LoadFromStream(input)) throw std::runtime_error("not loaded");
            Keep(loaded);
        },
        [&] {
            pugi::xml_document loaded;
            // load_buffer works on a copy of its own, so the document stays intact for the next
            // run.
            if (!loaded.load_buffer(document.data(), document.size())) throw std::runtime_error("not loaded");
            Keep(loaded);
        });
    Report(name, seconds, "pugixml", "ms", 1e-3);
});

const Benchmark save("xml: save 1 MB of settings", [](const std::string& name) {
    YXMLItem root("settings");
    MakeSettings(root);
    YMemoryStream stream;
    root.SaveToStream(stream, true);
    pugi::xml_document reference;
    // Parsed from our own output, so both sides save the same tree.
    reference.load_buffer(stream.Bytes().data(), stream.Bytes().size());

    const auto seconds = BestSeconds(
        [&] {
            YMemoryStream output;
            root.SaveToStream(output, true);
            Keep(output);
        },
        [&] {
            std::ostringstream output;
            // The raw format writes neither indentation nor line breaks.
            reference.save(output, "", pugi::format_raw);
            Keep(output);
        });
    Report(name, seconds, "pugixml", "ms", 1e-3);
});

}  // namespace
