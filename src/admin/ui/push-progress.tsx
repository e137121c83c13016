import { Group, Loader, Text } from '@mantine/core';
import { observer } from 'mobx-react-lite';
import { useEffect, useRef } from 'react';
import { i18n } from '#core/i18n/i18n.ts';
import { published } from '#model/published.ts';
import { type WorkerJob, WorkerJobs } from '#model/push/worker-jobs.ts';
import { useSubscriptions } from '#platform/client/react.ts';
import { shownPartition } from './shown-partition.ts';

interface AdminPushUpdatesProgressProps {
  job: Pick<WorkerJob, 'status' | 'progress'> | undefined;
  completeCallback(): void;
}

/** How far a push of changes is. Tells once when it is done. */
const AdminPushUpdatesProgress = observer(({ job, completeCallback }: AdminPushUpdatesProgressProps) => {
  const status = job?.status;
  const before = useRef(status);
  useEffect(() => {
    if (before.current !== 'COMPLETE' && status === 'COMPLETE') completeCallback();
    before.current = status;
  }, [status, completeCallback]);
  if (status === 'COMPLETE') return null;
  const { done = 0, total = 0 } = job?.progress ?? {};
  return (
    <Group gap="sm" role="status">
      <Loader size="sm" />
      <Text>{status === 'RUNNING' ? i18n.__('admin_push_progress', { complete: done, total }) : 'PENDING'}</Text>
    </Group>
  );
});

interface AdminPushUpdatesProgressContainerProps {
  currentJobId: string | null;
  completeCallback(): void;
}

/** Follows one push. */
export const AdminPushUpdatesProgressContainer = observer((props: AdminPushUpdatesProgressContainerProps) => {
  const { currentJobId, completeCallback } = props;
  useSubscriptions([published.WorkerJobs({ jobId: currentJobId, partition: shownPartition() })]);
  return <AdminPushUpdatesProgress job={WorkerJobs.live.findOne(currentJobId)} completeCallback={completeCallback} />;
});
