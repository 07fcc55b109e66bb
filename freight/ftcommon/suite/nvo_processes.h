#pragma once

/// Tells whether programs of this installation are running.
class nvo_processes
{
public:
    /// True when no issuing program runs, nor, with `ab_hub`, the hub. Unknown counts as running.
    static bool of_checkprocesses(bool ab_hub = false);
};
