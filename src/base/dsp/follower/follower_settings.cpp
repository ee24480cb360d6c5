/*
 * Sets up a follower's settings and moves them to and from an XML item. One list of calls serves
 * both directions, with context.store choosing between them, so a key and its limits stand in one
 * place.
 */
#include "base/dsp/follower/follower_settings.h"

#include "base/streams/xml/store_limited.h"

YFollowerSettings::YFollowerSettings() {
    // Flat curves at 1 leave the speed alone: they hold the square root of its factor, and 1
    // squared is 1.
    AttackShape.AddBoundaryPoints(1, 1);
    ReleaseShape.AddBoundaryPoints(1, 1);
}

void YFollowerSettings::Store(const YStoreContext& context) {
    YStoreAlwaysLimited(context, "Attack", Attack, 0.0, kLongest);
    YStoreAlwaysLimited(context, "Release", Release, 0.0, kLongest);
    YStoreAlwaysLimited(context, "AutoReleaseSpeed", AutoReleaseSpeed, 0.0, 1000.0);
    YStoreAlwaysLimited(context, "Threshold", Threshold, 0.0, 0.999);
    YStoreAlwaysLimited(context, "RMSLength", RMSLength, 0.0, kLongestRMS);
    YStoreAlwaysLimited(context, "PeakHold", PeakHold, 0.0, kLongest);
    YStoreAlways(context, "TrueRMS", TrueRMS);
    YStoreFlag(context, "TrueHold", TrueHold, false);  // projects from before it existed have the decaying hold
    YStoreName(context, "ReleaseTimeMode", ReleaseTimeMode, kYReleaseTimeModeNames);
    YStoreKnownName(context, "AttackMode", AttackMode, kYFollowerLawNames, YFollowerLaw::Fast);
    YStoreKnownName(context, "ReleaseMode", ReleaseMode, kYFollowerLawNames, YFollowerLaw::Fast);
    // On loading, a curve without a sub-item of its name keeps the points it has.
    const auto store_shape = [&](const YString& name, YEnvelope& shape) {
        if (context.store || context.item->HasSubItem(name)) shape.Store(YSubContext(context, name));
    };
    store_shape("CustomAttackShape", AttackShape);
    store_shape("CustomReleaseShape", ReleaseShape);
}
