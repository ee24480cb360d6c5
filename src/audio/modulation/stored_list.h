#pragma once

#include "base/streams/xml/storable.h"

// Which records of a list are written.
enum class YStoredRecords { InUse, All };

// A fixed list of records as the subitems "Prefix0", "Prefix1" ..., both ways. A record has
//   StoreSettings(context)
//   IsInUse()       only then a project keeps it
//   TakeOutOfUse()  for one that a project doesn't have
template <typename Records>
void YStoreList(const YStoreContext& context, Records& records, const YString& prefix, YStoredRecords which) {
    int32_t number = 0;
    for (auto& record : records) {
        const YString name = prefix + YString::FromInt(number++);
        if (context.store) {
            context.item->RemoveSubItems(name);
            if (which == YStoredRecords::All || record.IsInUse()) {
                record.StoreSettings(YStoreContext::Saving(*context.item->AddSubItem(name)));
            }
        } else if (YXMLItem* item = context.item->FindSubItem(name)) {
            record.StoreSettings(YStoreContext::Loading(*item));
        } else {
            record.TakeOutOfUse();
        }
    }
}
